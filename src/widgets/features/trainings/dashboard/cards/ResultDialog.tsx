import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../../ui/dialogs/DialogWindow.tsx';
import { PDF_PAGE } from '../../../../../ui/viewer/pdfFrame.ts';
import { PdfViewer } from '../../../../../ui/viewer/PdfViewer.tsx';
import { useTexts } from '../../../../app/useWidgets.ts';

import './resultDialog.css';

/** The result of a course, where no window of its own could be opened for it. */
export function ResultDialog({ address, onClose }: { address: string; onClose(): void }) {
  const title = useTexts()('training.view.card.button.showResult');
  return (
    <DialogWindow fullScreen onClose={onClose}>
      <DialogFrame title={title} className="training-result" onClose={onClose}>
        {/* The client's own copy of the page: the server's may be of another origin, and couldn't read the document. */}
        <PdfViewer src={address} name={title} pageAddress={`../${PDF_PAGE}`} />
      </DialogFrame>
    </DialogWindow>
  );
}
