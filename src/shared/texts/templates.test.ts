import { expect, it } from 'vitest';

import { pickText } from './templates.ts';

const entry = (language: string, content: string, defaultContent = '') => ({
  language,
  content,
  defaultContent,
});

it.each([
  ['their own text', [entry('en', 'English'), entry('de', 'Deutsch', 'Vorlage')], 'Deutsch'],
  ['their template', [entry('en', 'English'), entry('de', '', 'Vorlage')], 'Vorlage'],
  ['English', [entry('en', 'English', 'Template')], 'English'],
  ['the English template', [entry('en', '', 'Template'), entry('fr', 'Français')], 'Template'],
  ['nothing', [entry('fr', 'Français')], ''],
])('Germans read %s', (_, entries, expected) => {
  expect(pickText(entries, 'de')).toBe(expected);
});
