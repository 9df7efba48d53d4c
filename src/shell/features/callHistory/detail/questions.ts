import { sayOf } from '../../../../shared/texts/texts.ts';
import type { Wording } from '../../../core/overlays/Confirm.tsx';
import type { Texts } from '../../../core/texts/texts.ts';

/** What editing a record may have to ask or tell. */
export const questionsIn = (t: Texts['t']) => ({
  lockHeld: (editor: string): Wording => ({
    title: sayOf(editor, t('dialog.callhistory.text.isWorkingOnCall')),
    text: t('dialog.callhistory.text.tryLater'),
    ok: t('general.button.ok'),
  }),
  lockTaken: (editor: string): Wording => ({
    title: sayOf(editor, t('dialog.callhistory.text.startedToEditWhileAway')),
    text: t('dialog.callhistory.text.sureToDiscardChanges'),
    ok: t('general.button.ok'),
    cancel: t('general.button.cancel'),
  }),
  delete: (): Wording => ({
    title: t('dialog.callhistory.text.sureToDeleteCall'),
    text: t('dialog.callhistory.text.allDataWillBeLost'),
    ok: t('general.button.delete'),
    cancel: t('general.button.cancel'),
    isDeletion: true,
  }),
  leave: (): Wording => ({
    title: t('dialog.callhistory.text.sureToDiscardChanges'),
    text: t('dialog.callhistory.text.allDataWillBeLost'),
    ok: t('dialog.callhistory.text.discardChanges'),
    cancel: t('general.button.cancel'),
  }),
});
