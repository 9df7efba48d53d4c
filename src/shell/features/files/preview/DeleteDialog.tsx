import { useState } from 'react';

import type { FileRecord } from '../../../../protocol/files.ts';
import { deleteSurely } from '../../../../shared/requests/surely.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { REMOVALS, type DeleteResult, type Removal } from '../removals.ts';

import './preview.css';

type Props = DialogProps<{ file: FileRecord; type: Removal }, DeleteResult>;

export default function DeleteDialog({ locals: { file, type }, close, cancel }: Props) {
  const { http, logger, toast } = useShell();
  const t = useTexts();
  const [isBusy, setBusy] = useState(false);
  const { text, button, request, result, failure } = REMOVALS[type];
  const values = { filename: file.filename };
  useCallEnd(() => close(undefined));

  async function remove() {
    if (isBusy) return;
    setBusy(true);
    try {
      await deleteSurely(() => http.call(request, { id: file._id }));
      close(result);
    } catch (error) {
      logger.error(failure, error);
      toast.show({ text: 'general.label.errorDuringDeletion', type: 'error' });
      close(undefined);
    }
  }

  const actions = (
    <>
      <DialogButton onClick={() => cancel()}>{t('general.button.cancel')}</DialogButton>
      <DialogButton variant="deletion" aria-busy={isBusy} onClick={() => void remove()}>
        {t(button, values)}
      </DialogButton>
    </>
  );
  return (
    <DialogFrame title={t('general.label.areYouSure')} isText className="file-delete" actions={actions}>
      <p>{t(text, values)}</p>
      {file.metadata?.callID && type !== 'referencedInCallFile' && (
        <p>{t('dialog.filemanager.deleteFile.text.warning.referencedInCall', values)}</p>
      )}
    </DialogFrame>
  );
}
