import type { ListedUser } from '../../../../protocol/administration.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';

/** Names everybody who is about to be deleted. */
export default function DeleteUsers({
  locals: { userList },
  close,
  cancel,
}: DialogProps<{ userList: ListedUser[] }>) {
  const t = useTexts();
  return (
    <DialogFrame
      isText
      title={t('admin.user.text.wouldYouLikeToDeleteMultiple')}
      onClose={cancel}
      actions={
        <>
          <DialogButton onClick={() => cancel()}>{t('general.button.cancel')}</DialogButton>
          <DialogButton variant="deletion" onClick={() => close()}>
            {t('general.button.delete')}
          </DialogButton>
        </>
      }
    >
      <p>{t('admin.user.text.thisWillDeleteTheUsers')}</p>
      <ul>
        {userList.map(({ _id, name, email }) => (
          <li key={_id}>
            {name} ({email})
          </li>
        ))}
      </ul>
    </DialogFrame>
  );
}
