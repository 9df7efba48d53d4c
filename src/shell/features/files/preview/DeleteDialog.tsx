import { useState } from 'react';

import type { FileRecord } from '../../../../protocol/files.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { REMOVALS, type Removal } from '../removals.ts';

import './preview.css';

type Props = DialogProps<{ file: FileRecord; type: Removal; remove(): Promise<unknown> }>;

export default function DeleteDialog({ locals: { file, type, remove }, close, cancel }: Props) {
  const t = useTexts();
  const [isBusy, setBusy] = useState(false);
  const { text, button } = REMOVALS[type];
  const values = { filename: file.filename };
  useCallEnd(cancel);

  const actions = (
    <>
      <DialogButton onClick={() => cancel()}>
        {t(isBusy ? 'general.button.close' : 'general.button.cancel')}
      </DialogButton>
      <DialogButton
        variant="deletion"
        aria-busy={isBusy}
        onClick={() => {
          setBusy(true);
          void remove().then(() => close());
        }}
      >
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
