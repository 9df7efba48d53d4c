import { useEffect, useRef, useState } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { ScrollPad } from '../../../../ui/viewer/GlassesControls.tsx';
import { PdfCommandChips } from '../../../../ui/viewer/PdfCommandChips.tsx';
import { commandsOf } from '../../../../ui/viewer/pdfCommands.ts';
import type { PdfPage } from '../../../../ui/viewer/pdfFrame.ts';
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
  const { isHmt1, isVuzix } = useKit();
  const [page, setPage] = useState<PdfPage>();
  const attach = useRef<ReturnType<typeof keepPdfInStep>>(null);

  useEffect(() => {
    const life = new AbortController();
    attach.current = keepPdfInStep(shell, viewing, life.signal);
    return () => life.abort();
  }, [shell, viewing]);

  function takePage(loaded: PdfPage) {
    attach.current?.(loaded);
    setPage(loaded);
  }

  return (
    <>
      <PdfFrame address={address} name={viewing.file?.filename} onPage={takePage} />
      {isHmt1 && <PdfCommandChips commands={commandsOf(page)} />}
      {isVuzix && !isHmt1 && <ScrollPad commands={commandsOf(page)} autoFocus />}
    </>
  );
}
