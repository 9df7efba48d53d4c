import { beforeEach, expect, test, vi } from 'vitest';

import { isMagnified, watchMagnified } from './useIsMagnified.ts';

const windowOf = (scale: number) => ({ visualViewport: { scale } });

beforeEach(() => () => vi.unstubAllGlobals());

test('a document in a screen of the embedded app knows, too, that the page is magnified', () => {
  // Between the document's frame and the page lies that of the app, whose own scale is always 1.
  vi.stubGlobal('parent', windowOf(1));
  vi.stubGlobal('top', windowOf(2));
  expect(isMagnified()).toBe(true);
});

test("a page in another site's frame counts as not magnified", () => {
  const foreign = {
    get visualViewport(): never {
      throw new DOMException('Blocked a frame from accessing a cross-origin frame.', 'SecurityError');
    },
  };
  vi.stubGlobal('parent', foreign);
  vi.stubGlobal('top', foreign);
  expect(isMagnified()).toBe(false);
});

test('a page that is gone leaves nothing at the outer window; one that Back can bring again still hears', () => {
  const [page, visualViewport] = [new EventTarget(), new EventTarget()];
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('top', { visualViewport });
  const tell = vi.fn();
  watchMagnified(tell);
  page.dispatchEvent(Object.assign(new Event('pagehide'), { persisted: true }));
  visualViewport.dispatchEvent(new Event('resize'));
  page.dispatchEvent(Object.assign(new Event('pagehide'), { persisted: false }));
  visualViewport.dispatchEvent(new Event('resize'));
  expect(tell).toHaveBeenCalledTimes(1);
});
