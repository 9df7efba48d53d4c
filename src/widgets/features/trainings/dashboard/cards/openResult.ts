import type { PlatformService } from '../../../../app/platform.ts';

export const asPdf = (result: Blob): string =>
  URL.createObjectURL(new Blob([result], { type: 'application/pdf' }));

/** An empty page would look like a failure. */
function showWaiting(page: Document, title: string) {
  page.title = title;
  page.documentElement.style.colorScheme = 'light dark';
  page.body.style.cssText = 'display: grid; place-content: center; height: 90vh';
  page.body.append(Object.assign(page.createElement('progress'), { ariaLabel: title }));
}

/**
 * A window for a document that is still to be fetched, opened in the press itself: later the browser would refuse it.
 * Null where there can be none, as in the phone apps, or where it would stay empty: Chrome on Android shows no PDF.
 */
export function openResult(platform: Pick<PlatformService, 'isIOSApp' | 'isAndroidApp'>, title: string) {
  const hasNone = platform.isIOSApp() || platform.isAndroidApp() || navigator.pdfViewerEnabled === false;
  const page = hasNone ? null : window.open('', '_blank');
  if (page) showWaiting(page.document, title);
  return (
    page && {
      show(result: Blob) {
        page.location.href = asPdf(result);
      },
      close: () => page.close(),
    }
  );
}
