import type { Kit } from '../kit.ts';
import type { PdfWindow } from './pdfPage/start.tsx';

export type PdfPage = NonNullable<PdfWindow['pdfPage']>;

export const PDF_PAGE = 'components/3rdParty/pdfjs/web/viewer.html';

/** The page that ships with the client: the apps bring it along, beside their own. */
export const ownPdfPage = ({ isPhoneApp, desktopApp }: Record<'isPhoneApp' | 'desktopApp', boolean>) =>
  `${isPhoneApp || desktopApp ? '.' : ''}/${PDF_PAGE}`;

/**
 * The page for the screens of the embedded app. Where the apps bring these along, the server is of another origin, and
 * nobody could turn the pages of its copy.
 */
export const embeddedPdfPage = (server: string) =>
  `${/\/widgets\/(index\.html)?$/.test(location.pathname) ? '..' : server}/${PDF_PAGE}`;

/** Where that page keeps the fonts and tables that some documents need. */
export const pdfFolder = (server: string) =>
  new URL('../', new URL(embeddedPdfPage(server), location.href)).href;

const TOOLS = ['nextPage', 'previousPage', 'goToPage', 'zoomIn', 'zoomOut'] as const;

/** The page's words in the app's language. A tool without a name isn't offered. */
export const pdfWords = ({ t, isPhoneApp }: Pick<Kit, 't' | 'isPhoneApp'>) => ({
  ...Object.fromEntries(
    TOOLS.map((tool) => [tool, t(`instructions.run.step.annyang.files.pdfviewer.${tool}`)]),
  ),
  download: t('reusable.pdf.download'),
  print: isPhoneApp ? '' : t('reusable.pdf.print'),
  locked: t('reusable.pdf.locked'),
  unreadable: t('general.label.error'),
  tryAgain: t('general.button.tryAgain'),
});

/** The PDF page in a frame that has loaded; none in hosts that ship their own copy, which is of another origin. */
export function pdfPageIn(frame: HTMLIFrameElement): PdfPage | undefined {
  try {
    return (frame.contentWindow as PdfWindow).pdfPage;
  } catch {
    return undefined;
  }
}

/** From now on the keys scroll the document. */
export const focusDocument = ({ contentDocument }: HTMLIFrameElement) =>
  contentDocument?.querySelector<HTMLElement>('#scrollArea')?.focus();

/** Keys that a document has no use for act as if they had been pressed around its frame. */
export function passKeysOn(frame: HTMLIFrameElement): void {
  frame.contentWindow?.addEventListener('keydown', (event) => {
    const { key, target, defaultPrevented } = event;
    const isTyping = (target as Element).matches?.('input') ?? false;
    const isFree = key === 'Escape' || (!isTyping && (key === 'ArrowLeft' || key === 'ArrowRight'));
    if (!isFree || defaultPrevented) return;
    const isUnused = frame.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    );
    if (!isUnused) event.preventDefault();
  });
}
