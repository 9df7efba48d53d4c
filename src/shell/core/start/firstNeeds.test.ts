import { expect, it } from 'vitest';

import { firstNeeds } from './firstNeeds.ts';

const files = {
  texts: { en: ['en'], de: ['de'] },
  deviceDialog: ['dialog'],
};
const known = { devicesSaved: true, selectedLanguage: 'en', credentials: { hostname: 'https://server' } };
const features = 'https://server/api/features/enabled/';

it.each([
  ['a newcomer', {}, ['de', 'dialog']],
  ['a language without a table', { selectedLanguage: 'fr' }, ['en', 'dialog']],
  ['a guest who was here', known, ['en', features]],
  ['somebody signed in', { ...known, token: 'secret' }, ['en']],
])('knows what %s needs', (_, stored, needs) => {
  expect(firstNeeds(files, { languages: ['de-AT'], stored })).toEqual(needs);
});
