import type { PdfViewState } from '../../../../protocol/viewers.ts';
import type { PdfPage } from '../../../../ui/viewer/pdfFrame.ts';
import { keepInStep, type StepNeeds } from './inStep.ts';
import { adaptZoom, hasMoved, isNewView, readView, type SharedView } from './rules.ts';
import type { Viewing } from './syncService.ts';

export type SyncedPage = Pick<
  PdfPage,
  'view' | 'getLocation' | 'measurePage' | 'onMove' | 'scrollTo' | 'readSelection' | 'markSelection'
>;

/** Keeps a document in step. The returned function takes the PDF page once its frame has loaded. */
export function keepPdfInStep(needs: StepNeeds, viewing: Viewing, signal: AbortSignal) {
  let pdf: SyncedPage | undefined;
  let local: PdfViewState | undefined;
  let shared: SharedView | undefined;

  function measure(): PdfViewState | undefined {
    const place = pdf?.getLocation();
    const size = place && pdf?.measurePage(place.pageNumber);
    if (!pdf || !size) return undefined;
    return {
      page: place.pageNumber,
      zoom: pdf.view.get().scale,
      scrollX: place.left,
      scrollY: place.top,
      viewportX: size.width / size.areaWidth,
      viewportY: size.height / size.areaHeight,
      ratio: size.areaWidth / size.areaHeight,
      selection: pdf.readSelection(),
    };
  }

  function showShared() {
    const size = shared && pdf?.measurePage(shared.page);
    if (!pdf || !shared || !size) return;
    const { page, scrollX, scrollY, viewportX, selection } = shared;
    const zoom = adaptZoom(pdf.view.get().scale, size.width / size.areaWidth, viewportX);
    pdf.markSelection(selection);
    pdf.scrollTo({ pageNumber: page, left: scrollX, top: scrollY }, zoom);
    // On a slow device this scrolling is reported late, and must not pass for the reader's own.
    local = measure();
  }

  function take(data: unknown) {
    const view = readView(data);
    const isValid = view !== undefined && view.page <= (pdf?.view.get().pageCount ?? Infinity);
    if (isValid) shared = view;
    return isValid;
  }

  const tell = (delay?: number) => {
    const now = shared && local;
    // The page here can't tell it: the window may have another size since, and what others select is only marked.
    if (now) step.report(() => ({ ...(local ?? now), ...shared }), delay);
  };
  const step = keepInStep(needs, { ...viewing, topic: 'pdfViewer' }, { take, showShared, tell }, signal);

  function checkLocalChange(isNews: typeof isNewView) {
    const now = measure();
    if (!now) return;
    const isNew = isNews(local, now);
    if (isNew && now.selection) pdf?.markSelection(null);
    local = now;
    if (!isNew || !step.isSyncOn()) return;
    shared = now;
    step.moved();
    step.report(() => local ?? now);
  }

  return (page: SyncedPage) => {
    // The first layout scrolls too, and would throw the others back to the first page.
    const begin = () => {
      if (pdf === page || !page.view.get().isLaidOut) return;
      pdf = page;
      local = measure();
      if (shared) step.follow();
      page.onMove((isResizing) => {
        // If a turned phone reported its new view, it would take back a page that another member turns meanwhile.
        if (isResizing) local = measure();
        else {
          // While another member moves, text that is still selected from before is nothing new.
          const isNews = step.isUpdating() ? hasMoved : isNewView;
          step.whenFree(() => checkLocalChange(isNews));
        }
      }, signal);
    };
    signal.addEventListener('abort', page.view.watch(begin));
    begin();
  };
}
