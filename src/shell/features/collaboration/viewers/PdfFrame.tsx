import { useState } from 'react';

import { isWriting } from '../../../../ui/dialogs/focusedControl.ts';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import {
  focusDocument,
  ownPdfPage,
  passKeysOn,
  pdfPageIn,
  pdfWords,
  type PdfPage,
} from '../../../../ui/viewer/pdfFrame.ts';
import { useDocumentRetry } from '../../../../ui/viewer/useDocumentRetry.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { isOnServer } from '../sharedAddress.ts';

interface PdfFrameProps {
  address: string;
  /** The name of a saved copy, if it is known. */
  name?: string;
  onPage?(page: PdfPage): void;
}

/**
 * Shows a document in the client's PDF page. That page loads a document of another server only from the host that it is
 * given here.
 */
export function PdfFrame({ address, name = '', onPage }: PdfFrameProps) {
  const { platform, storage } = useShell();
  const t = useTexts();
  const kit = useKit();
  const [hasFailed, setFailed] = useState(false);
  const [page, setPage] = useState<PdfPage>();
  useDocumentRetry(page);
  const server = storage.data.credentials.hostname;
  const unreadable = t('dialog.pdfviewer.error.unreadable');

  function takePage(frame: HTMLIFrameElement) {
    const page = pdfPageIn(frame);
    if (!page) return setFailed(true);
    page.setWords({ ...pdfWords(kit), unreadable });
    page.setFileName(name);
    page.setSaver(kit.saveFile);
    passKeysOn(frame);
    if (!kit.isMobile && !isWriting()) focusDocument(frame);
    setPage(page);
    onPage?.(page);
  }

  const isAddress = URL.canParse(address);
  if (hasFailed || !isAddress) {
    const retry = isAddress ? () => setFailed(false) : undefined;
    return <ListNotice icon="error_outline" text={unreadable} onRetry={retry} />;
  }
  return (
    <>
      {!page && <Loader size="big" />}
      {/* oxlint-disable-next-line react/iframe-missing-sandbox -- the client's own page, which needs all it may do */}
      <iframe
        id="pdf-iframe"
        title={t('dialog.pdfviewer.heading')}
        data-server={server}
        data-elsewhere={isOnServer(address, server) ? undefined : new URL(address).origin}
        src={`${ownPdfPage(platform)}?file=${encodeURIComponent(address)}`}
        onLoad={({ currentTarget }) => takePage(currentTarget)}
      />
    </>
  );
}
