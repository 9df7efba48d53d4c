// @vitest-environment happy-dom
import { act, cleanup } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';

import { createTexts } from '../core/texts.ts';
import Dashboard from '../features/dashboard/Dashboard.tsx';
import english from '../texts/en.json';
import { fakeFrame } from './fakeFrame.tsx';
import { Shell } from './Shell.tsx';

afterEach(cleanup);

/** Every text on screen, and every name that is only read aloud. */
function texts(): string[] {
  const words = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const found: string[] = [];
  while (words.nextNode()) {
    if (!words.currentNode.parentElement?.closest('.material-icons'))
      found.push(words.currentNode.nodeValue!);
  }
  const names = [...document.querySelectorAll('[aria-label]')].map((element) =>
    element.getAttribute('aria-label')!,
  );
  return [...found, ...names].filter((text) => /\w/.test(text));
}

it('a new language shows everywhere at once', async () => {
  const marked = Object.fromEntries(Object.entries(english).map(([key, text]) => [key, `‹${text}›`]));
  const table = createTexts(async (code) => (code === 'en' ? english : marked));
  await table.use('en');
  const ids = ['GET_SERVICE', 'PROVIDE_SERVICE', 'LOGIN', 'COOKIE', 'LEGAL_NOTICE'];
  const { shell, show } = fakeFrame({ features: ids, bottom: ['GET_SERVICE'] }, { texts: table });
  const { getFeature } = shell.feature;
  const titled = (id: string) => ({ ...getFeature(id), i18n: `feature.title.${id.toLowerCase()}` });
  Object.assign(shell.feature, { getFeature: titled, getFeatures: (ids: string[]) => ids.map(titled) });
  show(
    <Shell>
      <Dashboard />
    </Shell>,
  );
  expect(texts().length).toBeGreaterThan(4);
  expect(texts().filter((text) => text.includes('‹'))).toEqual([]);

  await act(() => table.use('de'));
  expect(texts().filter((text) => !text.includes('‹') && !text.includes('Remote'))).toEqual([]);
});
