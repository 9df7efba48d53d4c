import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { FAILURES } from '../scene/files/modelPart.ts';

/** The viewer when it is opened by its name alone. One with a model is started through call control. */
export default function EmptyViewer({ cancel }: DialogProps) {
  const t = useTexts();
  return (
    <DialogFrame title={t('dialog.cadViewer.heading.viewer')} onClose={cancel}>
      <ListNotice icon="module:cad_viewer" text={FAILURES.notFound} />
    </DialogFrame>
  );
}
