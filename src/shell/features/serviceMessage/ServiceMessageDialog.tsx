import { useState } from 'react';

import type { ServiceMessageWay } from '../../../protocol/connection.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './serviceMessage.css';

interface Locals {
  message: string;
  via: ServiceMessageWay;
  /** Without it the dialog only tells. */
  onSend?(): Promise<void>;
}

export default function ServiceMessageDialog({
  locals: { message, via, onSend },
  close,
}: DialogProps<Locals>) {
  const { auth, platform } = useShell();
  const t = useTexts();
  const [isSending, setSending] = useState(false);
  const isPreview = onSend !== undefined && auth.hasAdminPrivileges();
  const title = t('admin.systemMessage.label.serviceMessage');
  const way = t(
    via === 'email' ? 'admin.systemMessage.label.viaEmail' : 'admin.systemMessage.label.viaSocket',
  );

  function send() {
    setSending(true);
    // The service tells how it went, and closes the dialog either way.
    onSend?.().catch(() => {});
  }

  const actions = isPreview ? (
    <>
      <DialogButton disabled={isSending} onClick={() => close()}>
        {t('general.button.cancel')}
      </DialogButton>
      <DialogButton variant="contained" disabled={isSending} aria-busy={isSending} onClick={send}>
        {t('admin.systemMessage.button.sendMessage')} {way}
      </DialogButton>
    </>
  ) : (
    // The button gets no focus, or a person who is typing would close the message unread.
    <DialogButton variant="contained" autoFocus={platform.vuzix} onClick={() => close()}>
      {t('general.button.ok')}
    </DialogButton>
  );
  return (
    <DialogFrame
      title={isPreview ? `${title} (${t('admin.systemMessage.label.preview')})` : title}
      className="service-message"
      actions={actions}
    >
      {message}
    </DialogFrame>
  );
}
