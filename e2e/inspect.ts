import axe from 'axe-core';
import type { Frame, Page } from 'playwright-core';
import { expect } from 'vitest';

import shellTexts from '../src/shell/texts/en.json' with { type: 'json' };
import widgetsTexts from '../src/widgets/texts/en.json' with { type: 'json' };

const families = new Set(Object.keys({ ...shellTexts, ...widgetsTexts }).map((key) => key.split('.')[0]));
const RAW_KEY = `(?<![\\w@/.-])(?:${[...families].join('|')})(?:\\.[a-z_][\\w-]*)+`;

/** Where things happen: in the topmost dialog, or else in the page. */
export const DIALOGS = '.MuiDialog-root, .plain-window, .side-panel';

const isComplete = (dialogs: string) => {
  const scene = [...document.querySelectorAll(dialogs)].at(-1) ?? document;
  return scene.querySelector('button') && !scene.querySelector('.resolve-loader-wrapper, [aria-busy="true"]');
};

/** Runs in the page; the answer is what should not be there. */
async function findFaults({ dialogs, rawKey }: { dialogs: string; rawKey: string }) {
  const scene = [...document.querySelectorAll<HTMLElement>(dialogs)].at(-1) ?? document.body;
  const elements = [...scene.querySelectorAll('*')];
  const words = elements.flatMap((element) =>
    ['aria-label', 'title', 'placeholder', 'alt'].map((name) => element.getAttribute(name) ?? ''),
  );
  const keys = [scene.innerText, ...words].join('\n').match(new RegExp(rawKey, 'gi')) ?? [];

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

  const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(scene, {
    iframes: false,
    resultTypes: ['violations'],
    // The themes' colours are given.
    rules: { 'color-contrast': { enabled: false } },
  });
  const isBad = ({ id, impact }: axe.Result) =>
    impact === 'serious' || impact === 'critical' || id.startsWith('empty-');
  return [
    ...keys.map((key) => `raw text key: ${key}`),
    ...tooWide.map(({ localName, className }) => `scrolls sideways: ${localName}.${className}`),
    ...violations.filter(isBad).flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`)),
  ];
}

/** Fails on a raw text key, on sideways scrolling, and on what keeps somebody with a screen reader out. */
export async function inspect(page: Page | Frame, what: string, intended?: RegExp) {
  await page.waitForFunction(isComplete, DIALOGS);
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  const faults = await page.evaluate(findFaults, { dialogs: DIALOGS, rawKey: RAW_KEY });
  expect(
    faults.filter((fault) => !intended?.test(fault)),
    what,
  ).toEqual([]);
}
