import type { PlatformService } from '../../../../app/platform.ts';

export const asPdf = (result: Blob): string =>
  URL.createObjectURL(new Blob([result], { type: 'application/pdf' }));

/**
 * A window for a document that is still to be fetched, opened in the press itself: later the browser would refuse it.
 * Null where there can be none, as in the phone apps.
 */
export function openResult(platform: Pick<PlatformService, 'isIOSApp' | 'isAndroidApp'>) {
  const page = platform.isIOSApp() || platform.isAndroidApp() ? null : window.open('', '_blank');
  return (
    page && {
      show(result: Blob) {
        page.location.href = asPdf(result);
      },
      close: () => page.close(),
    }
  );
}
