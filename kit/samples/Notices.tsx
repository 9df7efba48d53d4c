/*
 * Shows the notice styles as static boxes, one without a kind and four with one, and raises two
 * real snackbars through the kit's `notify`, one of them at the top edge.
 */
import { GenericButton } from '../../src/ui/bars/GenericButton.tsx';
import { useKit } from '../../src/ui/kit.ts';

/**
 * The kind becomes part of the class name: `error` gives `notice is-error`.
 */
const messages = [
  ['info', 'The link is copied.'],
  ['success', 'The instruction is saved.'],
  ['warning', 'The connection is weak.'],
  ['error', 'The file could not be sent.'],
] as const;

export default function NoticesSample() {
  const { notify } = useKit();
  return (
    <div style={{ display: 'grid', gap: 12, justifyItems: 'start' }}>
      <div className="notice">Microphone off</div>
      {messages.map(([kind, text]) => (
        <div key={kind} className={`notice is-${kind}`}>
          {text}
        </div>
      ))}
      <GenericButton text="Snackbar" onClick={() => notify('The instruction is saved.', 'success')} />
      <GenericButton
        text="Snackbar at the top"
        onClick={() => notify('This file is only for viewing.', 'error', { edge: 'top' })}
      />
    </div>
  );
}
