import { expect, it } from 'vitest';

import { firstNeeds } from './firstNeeds.ts';

const files = {
  texts: { en: ['en'], de: ['de'] },
  deviceDialog: ['dialog'],
  startPage: ['tiles'],
};
const known = { devicesSaved: true, selectedLanguage: 'en', credentials: { hostname: 'https://server' } };
const features = 'https://server/api/features/enabled/';

it.each([
  ['a newcomer', '/', {}, ['de', 'dialog']],
  ['a language without a table', '/', { selectedLanguage: 'fr' }, ['en', 'dialog']],
  ['a guest who was here', '/', known, ['en', features, 'tiles']],
  ['a guest who follows a link', '/login', known, ['en', features]],
  ['somebody signed in', '/', { ...known, token: 'secret' }, ['en', 'tiles']],
])('knows what %s needs', (_, path, stored, needs) => {
  expect(firstNeeds(files, { path, languages: ['de-AT'], stored })).toEqual(needs);
});
