import { useEffect, useRef, useState } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/ListNotice.tsx';
import { ownPdfPage, passKeysOn, pdfPageIn, pdfWords } from '../../../../ui/viewer/pdfFrame.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useShell } from '../../../core/useShell.ts';
import { useTexts } from '../../../core/useTexts.ts';
import { isOnServer } from '../sharedAddress.ts';
import { addressOf } from './inStep.ts';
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
  const t = useTexts();
  const kit = useKit();
  const attach = useRef<ReturnType<typeof keepPdfInStep>>(null);
  const [hasFailed, setFailed] = useState(false);
  const [address] = useState(() => addressOf(shell, viewing) ?? '');
  const server = shell.storage.data.credentials.hostname;
  const unreadable = t('dialog.pdfviewer.error.unreadable');

  useEffect(() => {
    const life = new AbortController();
    attach.current = keepPdfInStep(shell, viewing, life.signal);
    return () => life.abort();
  }, [shell, viewing]);

  function takePage(frame: HTMLIFrameElement) {
    const page = pdfPageIn(frame);
    if (!page) return setFailed(true);
    page.setWords({ ...pdfWords(kit.t), unreadable });
    passKeysOn(frame);
    attach.current?.(page);
  }

  if (hasFailed || !isOnServer(address, server)) return <ListNotice icon="error_outline" text={unreadable} />;
  return (
    // oxlint-disable-next-line react/iframe-missing-sandbox -- the client's own page, which needs all it may do
    <iframe
      id="pdf-iframe"
      title={t('dialog.pdfviewer.heading')}
      data-server={server}
      src={`${ownPdfPage(shell.platform)}?file=${encodeURIComponent(address)}`}
      onLoad={({ currentTarget }) => takePage(currentTarget)}
    />
  );
}
