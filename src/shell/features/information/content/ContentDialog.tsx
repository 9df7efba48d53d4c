import { useEffect } from 'react';

import { pickText, templatePage } from '../../../../shared/texts/templates.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { contentPage } from './contents.ts';
import { TextArea } from './TextArea.tsx';
import { useServerText } from './useServerText.ts';

/** A text that the server keeps: cookies, legal notice, privacy policy, terms of use … */
export default function ContentDialog({ locals, close }: DialogProps<{ localContent?: string }>) {
  const { app, http, linkService, storage } = useShell();
  const t = useTexts();
  const name = String(locals.localContent);
  const { id, opensLinksOutside, shareMessage, shareTitle, title } = contentPage(name);

  const content = useServerText(async (signal) => {
    const answer = await http.call('GET /api/contentmanagement/title/:title', { title: name, signal });
    if (!answer.success) throw new Error(String(answer.error));
    return pickText(answer.data.data, app.getLanguage());
  });

  useEffect(() => {
    if (opensLinksOutside) linkService.start(`#${id}`);
  }, [linkService, id, opensLinksOutside]);

  const share = () => {
    const parameters = { app: storage.app.name };
    const subject = t(shareTitle, parameters);
    const url = templatePage(storage.data.credentials.hostname, name);
    app.share({ subject, chooserTitle: subject, message: t(shareMessage, parameters), url });
  };
  const tools = app.canShare() && content.text && (
    <IconButton icon="social:share" label={t('general.button.share')} onClick={share} />
  );
  return (
    <DialogFrame title={t(title)} onClose={close} tools={tools}>
      <TextArea id={id} content={content}>
        <StoredHtml html={content.text} />
      </TextArea>
    </DialogFrame>
  );
}
