import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { TextArea } from './TextArea.tsx';
import { useServerText } from './useServerText.ts';

/** The help that the server names; it may be another site's. */
export default function HelpSystem({ close }: DialogProps) {
  const { http, storage } = useShell();
  const t = useTexts();
  const title = t('feature.title.help_system');
  const address = useServerText(async (signal) => {
    const answer = await http.call('GET /api/helpsystem', { signal });
    if (!answer) throw new Error('The server names no help.');
    const { protocol, href } = new URL(answer, storage.data.credentials.hostname);
    if (!/^https?:$/.test(protocol)) throw new Error(`"${answer}" is no address of a page.`);
    return href;
  });
  return (
    <DialogFrame title={title} onClose={close}>
      <TextArea id="help-system" content={address}>
        {/* Trusted like the server that names it, and on its own origin, where it remembers what was read. */}
        {/* oxlint-disable-next-line react/iframe-missing-sandbox */}
        <iframe title={title} src={address.text} />
      </TextArea>
    </DialogFrame>
  );
}
