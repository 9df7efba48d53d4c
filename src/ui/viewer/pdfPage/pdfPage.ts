import './library.ts';
import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { EventBus, PDFLinkService, PDFViewer } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs';

import { saveByLink } from '../../../shared/links/saveByLink.ts';
import { state } from '../../../shared/state.ts';
import { isMagnified, watchMagnified } from '../../hooks/useIsMagnified.ts';
import { openDocument } from './openDocument.ts';
import { printDocument } from './printDocument.ts';
import { createSelections, type PageView } from './selection.ts';

/** A place in the document: left and top are in the page's own units, counted from its lower left corner. */
interface PdfLocation {
  pageNumber: number;
  left: number;
  top: number;
}

export interface PdfView {
  /** The page, counted from 1; 0 until the document is there. */
  page: number;
  pageCount: number;
  /** 1 is the printed size. */
  scale: number;
  /** Every page has its place: the whole document can be scrolled. */
  isLaidOut: boolean;
  /** Why there will be no document. */
  failure?: 'locked' | 'unreadable';
}

const ZOOM_STEP = 1.25;

/** A document comes from the page's own server, or the one that the frame names: anybody may have written the address. */
function sourceOf(file: string) {
  const address = new URL(file, location.href);
  // A copy that ships with an app gets its server from the frame, which is readable only if it is the app's own.
  const server = new URL(frameElement?.getAttribute('data-server') || location.href);
  const isElsewhere = address.origin === frameElement?.getAttribute('data-elsewhere');
  if (!isElsewhere && address.origin !== server.origin)
    throw new Error(`No document of this server: ${address.origin}`);
  return { url: address.href, isElsewhere };
}

/** Shows one document. This is what the page offers to the window that embeds it, as `window.pdfPage`. */
export function createPdfPage(container: HTMLDivElement, file: string) {
  const view = state<PdfView>({ page: 0, pageCount: 0, scale: 1, isLaidOut: false });
  const change = (part: Partial<PdfView>) => view.set({ ...view.get(), ...part });

  const eventBus = new EventBus();
  const linkService = new PDFLinkService({ eventBus, externalLinkTarget: 2 });
  const viewer = new PDFViewer({ container, eventBus, linkService });
  linkService.setViewer(viewer);

  let document: PDFDocumentProxy | undefined;
  let fileName = '';
  let save = saveByLink;
  let place: PdfLocation | undefined;
  const fit = () => {
    viewer.currentScaleValue = 'auto';
  };
  eventBus.on('pagesinit', fit);
  eventBus.on('pagesloaded', () => change({ isLaidOut: true }));
  eventBus.on('pagechanging', ({ pageNumber }: { pageNumber: number }) => change({ page: pageNumber }));
  eventBus.on('scalechanging', ({ scale }: { scale: number }) => change({ scale }));
  eventBus.on('updateviewarea', ({ location }: { location: PdfLocation }) => {
    place = location;
  });
  const pageAt = (index: number): PageView | undefined => viewer.getPageView(index);
  const { drawMarks, ...selections } = createSelections(pageAt);
  eventBus.on('pagerendered', drawMarks);
  const measureArea = () => ({ width: container.offsetWidth, height: container.offsetHeight });
  let area = measureArea();
  const isResizing = () => container.offsetWidth !== area.width || container.offsetHeight !== area.height;
  new ResizeObserver(() => {
    const now = measureArea();
    if (!now.width) return;
    if (viewer.currentScaleValue === 'auto') fit();
    // A page keeps its share of the width, or it would stick out of a phone that was turned upright.
    else if (view.get().isLaidOut && area.width) viewer.currentScale *= now.width / area.width;
    viewer.update();
    area = now;
  }).observe(container);

  async function open() {
    change({ failure: undefined });
    try {
      const { url, isElsewhere } = sourceOf(file);
      document = await openDocument(url, new URL('../', location.href).href, { isElsewhere });
      viewer.setDocument(document);
      linkService.setDocument(document);
      change({ page: 1, pageCount: document.numPages });
    } catch (error) {
      // The library's words quote the address, whose query may hold a guest's token.
      console.error(String(error).replaceAll(/\?\S+/g, ''));
      const isLocked = error instanceof Error && error.name === 'PasswordException';
      change({ failure: isLocked ? 'locked' : 'unreadable' });
    }
  }
  void open();

  const zoom = (scaleFactor: number, origin?: [number, number]) =>
    viewer.updateScale({ scaleFactor, drawingDelay: 200, origin });

  // Two fingers zoom the document. The browser would enlarge the app around it, and the others in a call not follow.
  let pinch: { distance: number; scale: number; isOfPage: boolean } | undefined;
  const followFingers = (event: TouchEvent) => {
    const [one, other] = event.touches;
    if (!one || !other) return void (pinch = undefined);
    const distance = Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
    // Fingers that make the page small again go on for a while, and the document must not shrink with them.
    pinch ??= { distance, scale: viewer.currentScale, isOfPage: isMagnified() };
    if (pinch.isOfPage) return;
    event.preventDefault();
    const scale = (pinch.scale * distance) / pinch.distance;
    zoom(scale / viewer.currentScale, [(one.clientX + other.clientX) / 2, (one.clientY + other.clientY) / 2]);
  };
  // On a page that is magnified already, only a pinch leads back to the buttons around the document.
  const leaveToBrowser = () => {
    container.style.touchAction = isMagnified() ? 'auto' : '';
  };
  leaveToBrowser();
  watchMagnified(leaveToBrowser);
  for (const event of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const)
    container.addEventListener(event, followFingers, { passive: false });

  return {
    view,
    /** Opens the document again after a failure, which a bad line may have caused. */
    openAgain: open,
    ...selections,
    getLocation: () => place,
    /** The size of a page and of the area in which it scrolls, in px. */
    measurePage(page: number) {
      const { width, height } = pageAt(page - 1)?.viewport ?? {};
      const { clientWidth: areaWidth, clientHeight: areaHeight } = container;
      return width && height && areaWidth && areaHeight
        ? { width, height, areaWidth, areaHeight }
        : undefined;
    },
    /** Tells when the place, the scale or the selection may have changed, and whether the window's size did it. */
    onMove(listener: (isResizing: boolean) => void, signal: AbortSignal) {
      const tell = () => listener(isResizing());
      eventBus.on('updateviewarea', tell, { signal });
      // A finger selects without a mouse event, and so do the keys.
      for (const event of ['mouseup', 'selectionchange'])
        window.document.addEventListener(event, tell, { signal });
    },
    showPage(page: number) {
      if (page >= 1 && page <= view.get().pageCount) viewer.currentPageNumber = page;
    },
    scrollTo({ pageNumber, left, top }: PdfLocation, scale?: number) {
      viewer.scrollPageIntoView({
        pageNumber,
        destArray: [null, { name: 'XYZ' }, left, top, scale ?? null],
        allowNegativeOffset: true,
      });
      viewer.update();
    },
    isWiderThanFrame: () => container.scrollWidth > container.clientWidth,
    /** What a saved copy is called. */
    setFileName(name: string) {
      fileName = name;
    },
    /** The phone apps have no downloads: they keep files themselves. */
    setSaver(own: typeof saveByLink) {
      save = own;
    },
    setScale(scale: number) {
      // Whoever sets it has measured the frame, whose new size may not have been noticed here yet.
      area = measureArea();
      viewer.currentScale = scale;
    },
    zoomIn: (steps = 1) => zoom(ZOOM_STEP ** steps),
    zoomOut: (steps = 1) => zoom(ZOOM_STEP ** -steps),
    zoomReset: fit,
    /** The embedding window may put its own in place of these two. */
    async download() {
      if (!document) return;
      const [data, { contentDispositionFilename }] = await Promise.all([
        document.getData(),
        document.getMetadata() as Promise<{ contentDispositionFilename?: string }>,
      ]);
      const copy = new Blob([data as BlobPart], { type: 'application/pdf' });
      save(copy, fileName || contentDispositionFilename || 'document.pdf');
    },
    async print() {
      if (document) await printDocument(document);
    },
  };
}

export type PdfPage = ReturnType<typeof createPdfPage>;
