import { useEffect, useRef, useState } from 'react';

import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useShell } from '../../../core/useShell.ts';
import { addressOf } from './inStep.ts';
import { PdfFrame } from './PdfFrame.tsx';
import { keepPdfInStep } from './pdfInStep.ts';
import { SyncDialog } from './SyncDialog.tsx';
import type { Viewing } from './syncService.ts';

export default function PdfViewerDialog({ locals, cancel }: DialogProps<Viewing>) {
  return (
    <SyncDialog topic="pdfViewer" heading="dialog.pdfviewer.heading" cancel={cancel}>
      <PdfViewer viewing={locals} />
    </SyncDialog>
  );
}

function PdfViewer({ viewing }: { viewing: Viewing }) {
  const shell = useShell();
  const attach = useRef<ReturnType<typeof keepPdfInStep>>(null);
  const [address] = useState(() => addressOf(shell, viewing) ?? '');

  useEffect(() => {
    const life = new AbortController();
    attach.current = keepPdfInStep(shell, viewing, life.signal);
    return () => life.abort();
  }, [shell, viewing]);

  return <PdfFrame address={address} onPage={(page) => attach.current?.(page)} />;
}
