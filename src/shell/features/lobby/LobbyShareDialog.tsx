import type { CallAccess } from '../../../protocol/calls.ts';
import { joinLink } from '../../../shared/links/joinLink.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

/** Hands out the link of a group call; resolves when the person wants to enter it. */
export default function LobbyShareDialog({ locals, close, cancel }: DialogProps<{ localLobby: CallAccess }>) {
  const { app, platform, storage } = useShell();
  const t = useTexts();
  const { callID, defaultInvitationID } = locals.localLobby;
  const url = joinLink(storage.data.credentials.hostname, callID, defaultInvitationID);
  const title = t('views.lobby.share.title');

  function share() {
    const subject = t('views.lobby.share.subject');
    app.share({ message: t('views.lobby.share.message'), subject, url, chooserTitle: subject });
  }

  return (
    <DialogFrame
      title={title}
      onClose={cancel}
      actions={
        <>
          {app.canShare() && <DialogButton onClick={share}>{t('general.button.share')}</DialogButton>}
          <DialogButton variant="contained" onClick={() => close()}>
            {t('views.lobby.button.join')}
          </DialogButton>
        </>
      }
    >
      <StyledTextField
        fullWidth
        value={url}
        slotProps={{ htmlInput: { readOnly: true, 'aria-label': title } }}
        onClick={platform.vuzix ? undefined : () => app.copy(url)}
      />
    </DialogFrame>
  );
}
