import type { FileRecord } from '../../../../protocol/files.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { REMOVALS, type Removal } from '../removals.ts';

import './preview.css';

type Props = DialogProps<{ file: FileRecord; type: Removal }>;

export default function DeleteDialog({ locals: { file, type }, close, cancel }: Props) {
  const t = useTexts();
  const { text, button } = REMOVALS[type];
  const values = { filename: file.filename };
  useCallEnd(cancel);

  const actions = (
    <>
      <DialogButton onClick={() => cancel()}>{t('general.button.cancel')}</DialogButton>
      <DialogButton variant="deletion" onClick={() => close()}>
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
