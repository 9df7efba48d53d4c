import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { LicenseNotices } from './LicenseNotices.tsx';

/** The open-source notices by themselves. Nothing opens it: people read them in `InformationCenter.tsx`. */
export default function Licenses({ close }: DialogProps) {
  const t = useTexts();
  return (
    <DialogFrame title={t('dialog.licenses.title')} onClose={close}>
      <LicenseNotices />
    </DialogFrame>
  );
}
