import { expect, it } from 'vitest';

import type { Skill } from '../../../../protocol/skills.ts';
import { draftOf, faultsOf, skillIn, teamNames } from './skillDraft.ts';

const skill: Skill = {
  _id: 's1',
  name: 'Languages',
  color: '2E7D4F',
  translations: [
    { lang: 'de', name: 'dropped' },
    { lang: 'en', name: 'Languages' },
  ],
  multipleValuesAllowed: true,
  isGlobal: false,
  team: ['north'],
  priority: 5,
};

it('sends a skill back as it came, with a name for each of its languages', () => {
  expect(skillIn(draftOf(skill))).toEqual({
    name: 'Languages',
    color: '2E7D4F',
    translations: ['ge', 'en', 'fr', 'ru', 'es', 'it'].map((lang) => ({
      lang,
      name: lang === 'en' ? 'Languages' : '',
    })),
    multipleValuesAllowed: true,
    isGlobal: false,
    team: ['north'],
    priority: '5',
  });
});

it('takes a priority in the digits of other scripts', () => {
  const draft = { ...draftOf(skill), priority: '１２' };
  expect([faultsOf(draft), skillIn(draft).priority]).toEqual([[], '12']);
});

it('is for everybody until teams are chosen, and only then needs a name', () => {
  const draft = { ...draftOf(), isGlobal: false };
  expect([skillIn(draft).isGlobal, faultsOf(draft)]).toEqual([true, []]);
  const forTeam = { ...draft, team: ['north'], priority: '1e2' };
  expect([skillIn(forTeam).isGlobal, faultsOf(forTeam)]).toEqual([false, ['name', 'priority']]);
});

it('names the teams in the order of their list', () => {
  const teams = ['a', 'b', 'c'].map((_id) => ({ _id, name: _id.toUpperCase() }));
  expect([['c', 'a'], ['deleted'], undefined].map((ids) => teamNames(teams, ids))).toEqual([
    'A, C',
    '---',
    '',
  ]);
});
