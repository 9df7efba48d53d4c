import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { useOpenQuestion } from './openQuestions.ts';

import '../../../../ui/settles.css';

export interface ConfirmInCallProps {
  title: string;
  content: string;
  yes: string;
  no: string;
  /** Of the answer yes: "deletion" where it ends the call. */
  variant?: 'contained' | 'deletion';
  /** The close button and Back answer with no. */
  onAnswer(isYes: boolean): void;
}

/**
 * A question in a call. The answer yes ends the call or gives something away, so its button never gets the focus first.
 */
export default function ConfirmInCall({
  title,
  content,
  yes,
  no,
  variant = 'contained',
  onAnswer,
}: ConfirmInCallProps) {
  useOpenQuestion(title);

  return (
    <ConfirmationDialog
      open
      className={`has-settling-answers ${variant === 'deletion' ? 'ends-call' : ''}`}
      title={title}
      content={content}
      primaryAction={{ title: yes, variant, isFinal: true, onClick: () => onAnswer(true) }}
      secondaryAction={{ title: no, onClick: () => onAnswer(false) }}
      onClose={() => onAnswer(false)}
    />
  );
}
