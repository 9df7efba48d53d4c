// @vitest-environment happy-dom
import { act, cleanup } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';

import { Shell } from '../../frame/Shell.tsx';
import { testShell } from '../../testing.tsx';
import english from '../../texts/en.json';
import Dashboard from './Dashboard.tsx';

// `texts` reads the whole body, so a tree left mounted would add its words to those of a later
// test.
afterEach(cleanup);

/** Every text on screen, and every name that is only read aloud. */
function texts(): string[] {
  const words = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const found: string[] = [];
  while (words.nextNode()) {
    // Icons of this class are written as the name of their glyph, which is no text to translate.
    if (!words.currentNode.parentElement?.closest('.material-icons'))
      found.push(words.currentNode.nodeValue!);
  }
  const names = [...document.querySelectorAll('[aria-label]')].map((element) =>
    element.getAttribute('aria-label')!,
  );
  // Drops bare whitespace and punctuation, which look the same in any language.
  return [...found, ...names].filter((text) => /\w/.test(text));
}

it('a new language shows everywhere at once', async () => {
  // The second language is the English one in brackets, "Save" becoming "‹Save›", so a text that
  // missed the switch is easy to find.
  const marked = Object.fromEntries(Object.entries(english).map(([key, text]) => [key, `‹${text}›`]));
  const features = ['GET_SERVICE', 'PROVIDE_SERVICE', 'LOGIN', 'COOKIE', 'LEGAL_NOTICE'];
  const { shell, show } = await testShell({ features, tables: { en: english, de: marked } });
  show(
    <Shell>
      <Dashboard />
    </Shell>,
  );
  expect(texts().length).toBeGreaterThan(4);
  // Together with the count above, this shows that the page had texts and none was marked before
  // the switch.
  expect(texts().filter((text) => text.includes('‹'))).toEqual([]);

  await act(() => shell.texts.use('de'));
  expect(texts().filter((text) => !text.includes('‹') && !text.includes('Remote'))).toEqual([]);
});
