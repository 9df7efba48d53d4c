import { useState } from 'react';

import { joinLink } from '../../../shared/links/joinLink.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { QrcodeView } from '../../components/QrcodeView.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './inviteByLink.css';

/** Hands out the link of the running call. */
export function InviteByLink() {
  const { app, callControl, storage } = useShell();
  const t = useTexts();
  const [isQrCodeVisible, setQrCodeVisible] = useState(false);
  const server = storage.data.credentials.hostname;
  const url = joinLink(server, callControl.getCallID(), callControl.getDefaultInvitationID());

  function share() {
    const subject = t('social.share.conference.title', { url });
    const message = `${t('social.share.conference.message', { url })}\n`;
    app.share({ message, subject, url, chooserTitle: subject });
  }

  return (
    <footer className="invite-by-link">
      <h3>{t('dialog.contacts.text.inviteByLink')}</h3>
      <button type="button" className="bar-button" onClick={() => app.copy(url)}>
        <Icon name="content:content_copy" />
        {t('views.conference.label.copyConferenceLink')}
      </button>
      {app.canShare() && (
        <button type="button" className="bar-button" onClick={share}>
          <Icon name="social:share" />
          {t('general.button.share')}
        </button>
      )}
      <button type="button" className="bar-button" onClick={() => setQrCodeVisible(true)}>
        <Icon name="qr_code" />
        {t('dialog.contacts.qrcode')}
      </button>
      <QrcodeView
        data={url}
        title="dialog.contacts.qrcode"
        isVisible={isQrCodeVisible}
        onClose={() => setQrCodeVisible(false)}
      />
    </footer>
  );
}
