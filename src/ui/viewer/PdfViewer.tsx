import { useEffect, useLayoutEffect, useRef, useState } from 'react';

import { state } from '../../shared/state.ts';
import { useValue } from '../hooks/useValue.ts';
import { useKit } from '../kit.ts';
import { usePhrases } from '../voice/useVoice.ts';
import { PdfGlassesControls } from './GlassesControls.tsx';
import { OrNotice } from './OrNotice.tsx';
import { PdfCommandChips } from './PdfCommandChips.tsx';
import { commandsOf, SPOKEN, type PdfCommands } from './pdfCommands.ts';
import { embeddedPdfPage, focusDocument, passKeysOn, pdfPageIn, pdfWords, type PdfPage } from './pdfFrame.ts';
import type { PdfView } from './pdfPage/pdfPage.ts';
import { useDocumentRetry } from './useDocumentRetry.ts';
import { usePreventContextMenu } from './usePreventContextMenu.ts';

import './pdfViewer.css';

/** A client on a developer's machine has none of the server's files: it shows this one. */
const SAMPLE = '../../../../static/assets/files/sample.pdf';

const GLASSES_SCALE = 0.65;

/** What a document shows that isn't there yet. */
const noDocument = state<PdfView>({ page: 0, pageCount: 0, scale: 0, isLaidOut: false });

interface PdfViewerProps {
  src: string;
  name?: string;
  /** The address of another PDF page than the embedded screens use. */
  pageAddress?: string;
  /** Offers neither saving nor printing. */
  disablePDFDownload?: boolean;
}

/** One document in the PDF page, with phrases to turn pages, zoom and scroll. */
export function PdfViewer(props: PdfViewerProps) {
  return <OrNotice>{(fail) => <Document {...props} onFailure={fail} />}</OrNotice>;
}

function Document(props: PdfViewerProps & { onFailure(): void }) {
  const { src, name = '', pageAddress, disablePDFDownload = false, onFailure } = props;
  const kit = useKit();
  const { t, server, notify, saveFile, isVuzix, isHmt1, isDesktopBrowser, isLineUp, updateKeyFocus } = kit;
  const frame = useRef<HTMLIFrameElement>(null);
  const [pdf, setPdf] = useState<PdfPage>();
  const view = useValue(pdf?.view ?? noDocument);
  useDocumentRetry(pdf);
  usePreventContextMenu(frame);
  useEffect(updateKeyFocus);
  useLayoutEffect(
    () => () => {
      // A frame that goes with the focus takes the keys along: none would turn to the next file, or close the viewer.
      if (document.activeElement === frame.current) window.focus();
    },
    [],
  );
  useEffect(() => {
    // A failed document raises the event of a failed picture.
    if (view.failure === 'unreadable') frame.current?.dispatchEvent(new Event('error'));
  }, [view.failure]);

  const phrase = (command: keyof PdfCommands) =>
    t(`instructions.run.step.annyang.files.pdfviewer.${command}`);
  const takePage = ({ currentTarget }: { currentTarget: HTMLIFrameElement }) => {
    const page = pdfPageIn(currentTarget);
    if (!page) {
      // Without a line the browser's own page about that stands there. With one it's a host's copy, of another origin.
      if (!isLineUp.get()) onFailure();
      return;
    }
    page.setWords(pdfWords(kit));
    page.setFileName(name);
    page.setSaver(saveFile);
    if (disablePDFDownload) {
      const refuse = async () =>
        notify(t('training.editor.snackbar.pdfdownloaderror'), 'error', { edge: 'top' });
      Object.assign(page, { download: refuse, print: refuse });
    }
    passKeysOn(currentTarget);
    // The keys scroll it at once, unless somebody else opened it while this person writes.
    if (isDesktopBrowser && document.hasFocus() && document.activeElement?.contains(currentTarget))
      focusDocument(currentTarget);
    setPdf(page);
  };

  const hasGlassesControls = isVuzix && !isHmt1 && view.isLaidOut;
  useEffect(() => {
    if (hasGlassesControls) pdf?.setScale(GLASSES_SCALE);
  }, [hasGlassesControls, pdf]);

  // Heard before the media viewer, which would go on to another file.
  useEffect(() => {
    if (!pdf || !isDesktopBrowser) return;
    const { scrollLeft, scrollRight } = commandsOf(pdf);
    const scrollAside = (event: KeyboardEvent) => {
      const scroll = { ArrowLeft: scrollLeft, ArrowRight: scrollRight }[event.key];
      if (!scroll || !pdf.isWiderThanFrame()) return;
      event.preventDefault();
      scroll();
    };
    document.addEventListener('keydown', scrollAside, true);
    return () => document.removeEventListener('keydown', scrollAside, true);
  }, [pdf, isDesktopBrowser]);

  const commands = commandsOf(pdf);
  usePhrases(
    Object.fromEntries(
      SPOKEN.map((command) => [
        command === 'goToPage' ? `${phrase(command)}*index` : phrase(command),
        commands[command],
      ]),
    ),
  );

  const file = !pageAddress && server.includes('localhost') ? SAMPLE : encodeURIComponent(src);
  return (
    <div className={`pdf-viewer${view.isLaidOut ? ' is-laid-out' : ''}`}>
      {/* oxlint-disable-next-line react/iframe-missing-sandbox -- the client's own page, which needs all it may do */}
      <iframe
        ref={frame}
        id="pdf-viewer-iframe"
        title={name || 'PDF'}
        data-server={server}
        src={`${pageAddress ?? embeddedPdfPage(server)}?file=${file}`}
        onLoad={takePage}
      />
      <PdfCommandChips commands={commands} />
      {hasGlassesControls && <PdfGlassesControls view={view} commands={commands} />}
    </div>
  );
}
