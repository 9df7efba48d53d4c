import { useEffect } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { shownName } from '../../core/call/partyOf.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createRemoteSettings, type RemoteRequest } from './remoteSettings.ts';

import './remoteSettings.css';

/** Asks the sender whether another member may choose camera and microphone. */
export function PermissionRequest({
  locals,
  close,
  cancel,
}: DialogProps<{ permissionRequest: RemoteRequest }>) {
  const { broadcasts, platform, service } = useShell();
  const t = useTexts();
  const { devices, from } = locals.permissionRequest;

  // Answered in the conference screen meanwhile.
  useEffect(
    () => broadcasts.on('remoteSettings:granted', ({ id }) => id === from.id && close()),
    [broadcasts, close, from.id],
  );

  function accept() {
    service(createRemoteSettings).acceptPermissions(devices, from);
    close();
  }

  return (
    <DialogFrame
      title={t('dialog.permissionRequest.title')}
      className="remote-settings-request"
      onClose={platform.vuzix ? undefined : cancel}
      actions={
        <>
          <DialogButton onClick={() => cancel()}>{t('dialog.permissionRequest.decline')}</DialogButton>
          <DialogButton variant="contained" isFinal onClick={accept}>
            {t('dialog.permissionRequest.accept')}
          </DialogButton>
        </>
      }
    >
      {`${shownName(t, from.name)} (${from.id}) ${t('dialog.permissionRequest.text')}`}
    </DialogFrame>
  );
}
