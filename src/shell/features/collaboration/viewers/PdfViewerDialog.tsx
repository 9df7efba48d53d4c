import { useEffect, useRef } from 'react';

import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useShell } from '../../../core/useShell.ts';
import { PdfFrame } from './PdfFrame.tsx';
import { keepPdfInStep } from './pdfInStep.ts';
import { Shared, type ViewerProps } from './Shared.tsx';
import { SyncDialog } from './SyncDialog.tsx';
import type { Viewing } from './syncService.ts';

export default function PdfViewerDialog({ locals, cancel }: DialogProps<Viewing>) {
  return (
    <SyncDialog topic="pdfViewer" heading="dialog.pdfviewer.heading" cancel={cancel}>
      <Shared viewing={locals} viewer={PdfViewer} />
    </SyncDialog>
  );
}

function PdfViewer({ viewing, address = '' }: ViewerProps) {
  const shell = useShell();
  const attach = useRef<ReturnType<typeof keepPdfInStep>>(null);

  useEffect(() => {
    const life = new AbortController();
    attach.current = keepPdfInStep(shell, viewing, life.signal);
    return () => life.abort();
  }, [shell, viewing]);

  return (
    <PdfFrame address={address} name={viewing.file?.filename} onPage={(page) => attach.current?.(page)} />
  );
}
