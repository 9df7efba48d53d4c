import axe from 'axe-core';
import type { ConsoleMessage, Frame, Page } from 'playwright-core';
import { expect } from 'vitest';

import shellTexts from '../../src/shell/texts/en.json' with { type: 'json' };
import widgetsTexts from '../../src/widgets/texts/en.json' with { type: 'json' };

const families = new Set(Object.keys({ ...shellTexts, ...widgetsTexts }).map((key) => key.split('.')[0]));
const RAW_KEY = `(?<![\\w@/.-])(?:${[...families].join('|')})(?:\\.[a-z_][\\w-]*)+`;

/** Where things happen: in the topmost dialog, or else in the page. */
export const DIALOGS = '.dialog-window, .MuiDialog-root, .side-panel';

const isComplete = (dialogs: string) => {
  const scene = [...document.querySelectorAll(dialogs)].at(-1) ?? document;
  const isArriving = ({ complete, loading }: HTMLImageElement) => !complete && loading !== 'lazy';
  return (
    scene.querySelector('button') &&
    !scene.querySelector('.resolve-loader-wrapper, [aria-busy="true"]') &&
    ![...scene.querySelectorAll('img')].some(isArriving)
  );
};

/** Runs in the page; the answer is what should not be there. */
async function findFaults({
  dialogs,
  rawKey,
  isFollowed,
}: Record<'dialogs' | 'rawKey', string> & { isFollowed: boolean }) {
  const scene = [...document.querySelectorAll<HTMLElement>(dialogs)].at(-1) ?? document.body;
  const elements = [...scene.querySelectorAll('*')];
  const words = elements.flatMap((element) =>
    ['aria-label', 'title', 'placeholder', 'alt'].map((name) => element.getAttribute(name) ?? ''),
  );
  const keys = [scene.innerText, ...words].join('\n').match(new RegExp(rawKey, 'gi')) ?? [];

  await document.fonts.ready;
  const isEmptyPicture = (element: Element) => {
    if (!element.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true })) return false;
    if (element instanceof HTMLImageElement) return element.complete && element.naturalWidth === 0;
    if (element instanceof SVGSVGElement)
      return !element.querySelector('path, circle, rect, line, polyline, polygon, ellipse, text, image, use');
    if (!element.matches('.material-icons')) return false;
    // The font draws a symbol as wide as high. A name that it lacks stands there as letters.
    const range = document.createRange();
    range.selectNodeContents(element);
    const scale = element.getBoundingClientRect().width / (element as HTMLElement).offsetWidth;
    // The symbol is folded away, or about to be.
    if (scale < 0.5) return false;
    const symbols =
      range.getBoundingClientRect().width / scale / parseFloat(getComputedStyle(element).fontSize);
    return !(symbols > 0.9 && symbols < 1.1);
  };
  // A button may also lie over the picture that it belongs to.
  const saysNothing = (element: HTMLElement) =>
    element.matches('button, a') &&
    element.offsetWidth > 1 &&
    getComputedStyle(element).position !== 'absolute' &&
    element.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true }) &&
    // It is drawn once it comes into sight.
    getComputedStyle(element).contentVisibility !== 'auto' &&
    !element.innerText.trim() &&
    !element.querySelector('img, svg, canvas, video, input') &&
    getComputedStyle(element).backgroundImage === 'none';
  const empty = elements.filter((element) => isEmptyPicture(element) || saysNothing(element as HTMLElement));

  const isTooWide = ({ scrollWidth, clientWidth }: Element) => scrollWidth > clientWidth + 1;
  const tooWide = elements.filter(
    (element) =>
      isTooWide(element) &&
      /auto|scroll/.test(getComputedStyle(element).overflowX) &&
      // Tabs may be many, and a document's page keeps its size.
      element.role !== 'tablist' &&
      !element.matches('.inline-pdf-area'),
  );
  if (isTooWide(document.documentElement)) tooWide.push(document.documentElement);

  // Whatever still fades in would pass for pale.
  for (const animation of isFollowed ? document.getAnimations() : []) {
    if (animation.effect?.getComputedTiming().endTime !== Infinity) animation.finish();
  }
  // Without a dialog the page itself is judged too: its language, its title.
  const context = isFollowed && scene === document.body ? document : scene;
  const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(context, {
    iframes: false,
    resultTypes: ['violations'],
    rules: { 'color-contrast': { enabled: isFollowed } },
  });
  const isBad = ({ id, impact }: axe.Result) =>
    impact === 'serious' || impact === 'critical' || id.startsWith('empty-');
  return [
    ...keys.map((key) => `raw text key: ${key}`),
    ...(isFollowed ? empty : []).map(({ outerHTML }) => `draws nothing: ${outerHTML.slice(0, 300)}`),
    ...tooWide.map(({ localName, className }) => `scrolls sideways: ${localName}.${className}`),
    ...violations.filter(isBad).flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`)),
  ];
}

const troubles = new WeakMap<Page, string[]>();

/** From now on `inspect` also fails on pictures that draw nothing, on pale text, and on what either app threw or wrote as an error. */
export async function followTroubles(page: Page) {
  const heard: string[] = [];
  troubles.set(page, heard);
  page.on('pageerror', (error) => heard.push(error.stack ?? String(error)));
  page.on('console', (message: ConsoleMessage) => {
    // The browser itself tells of every request that is refused.
    const isOurs = !message.text().startsWith('Failed to load resource');
    if (message.type() === 'error' && isOurs) heard.push(`error: ${message.text()}`);
  });
  // On an installation the shell keeps its lines for a report instead of writing them.
  await page.addInitScript(() => {
    const { console } = window;
    const write = console.error.bind(console);
    let keep: Console['error'] = () => {};
    Object.defineProperty(console, 'error', {
      get:
        () =>
        (...values: unknown[]) => {
          write(...values);
          keep(...values);
        },
      set(next) {
        keep = next;
      },
    });
  });
}

/** Fails on a raw text key, on sideways scrolling, and on what keeps somebody with a screen reader out. */
export async function inspect(page: Page | Frame, what: string, intended?: RegExp) {
  await page.waitForFunction(isComplete, DIALOGS);
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  const heard = troubles.get('page' in page ? page.page() : page);
  const faults = await page.evaluate(findFaults, {
    dialogs: DIALOGS,
    rawKey: RAW_KEY,
    isFollowed: heard !== undefined,
  });
  expect(
    [...(heard?.splice(0) ?? []), ...faults].filter((fault) => !intended?.test(fault)),
    what,
  ).toEqual([]);
}
