// @vitest-environment happy-dom
import { expect, it } from 'vitest';

import { createTranslationService } from '../../../app/translations.ts';
import { NEWEST_FIRST, sortAfter, visibleEntries, type ListView } from '../../listing/listView.ts';
import { anInstruction } from '../testing.tsx';
import { actionsOf, listedFor, toggleSection, type Filter } from './listRules.ts';

const byMax = { creator: { _id: 'max', name: 'Max' } };
const instructions = [
  anInstruction('belt', { date: Date.parse('2023-06-01'), finalized: true }),
  anInstruction('Valve (old)', { date: '2024-06-01', description: { de: 'Dichtung' } }),
  anInstruction('Axle', { ...byMax, date: '2025-06-01', sharedWithUsers: ['eve'], finalized: true }),
  anInstruction('Of the team', { ...byMax, sharedWithTeams: ['service'] }),
  anInstruction('Change the filter (HP 180)', {
    title: { en: 'Drafted', de: 'Change the filter (HP 180)' },
    date: '2021-06-01',
    locales: ['de'],
    localesInEdit: ['en'],
  }),
  anInstruction('Orphan', {
    creator: undefined,
    date: '2022-06-01',
    avatar: undefined,
    sharedWithUsers: ['eve'],
  }),
];
const sorted = (...keys: ('date' | 'name')[]) => ({ sort: keys.reduce(sortAfter, NEWEST_FIRST.sort) });

it.each<[Partial<ListView<Filter>>, string]>([
  [{}, 'Axle, Valve (old), belt, Orphan, Change the filter (HP 180)'],
  [sorted('name'), 'Axle, belt, Change the filter (HP 180), Orphan, Valve (old)'],
  [sorted('name', 'name'), 'Valve (old), Orphan, Change the filter (HP 180), belt, Axle'],
  [sorted('name', 'name', 'date'), 'Change the filter (HP 180), Orphan, belt, Valve (old), Axle'],
  [{ filters: ['sharedInstructions'] }, 'Axle, Orphan'],
  [
    { filters: ['myInstructions', 'finalizedInstructions'] },
    'Axle, Valve (old), belt, Change the filter (HP 180)',
  ],
  [{ filters: ['nonFinalizedInstructions'], searchText: 'EVE' }, 'Valve (old), Change the filter (HP 180)'],
  [{ searchText: '2023|dichtung' }, 'Valve (old), belt'],
  [{ searchText: '(' }, 'Valve (old), Change the filter (HP 180)'],
  [{ searchText: 'filter (hp 180)' }, 'Change the filter (HP 180)'],
  [{ searchText: 'drafted' }, ''],
])('the view %j lists %s', (view, titles) => {
  const visible = visibleEntries(listedFor('eve', instructions, createTranslationService()), {
    ...NEWEST_FIRST,
    ...view,
  });
  expect(visible.map(({ title }) => title).join(', ')).toBe(titles);
});

it('orders by the moment, whatever the zone of its text, and lists what has none last', () => {
  const dates = ['2024-06-01T01:00:00+02:00', null, '2024-05-31T23:30:00Z', 'soon'] as string[];
  const dated = dates.map((date) => anInstruction(String(date), { date }));
  const listed = listedFor('eve', dated, createTranslationService());
  const titlesIn = (direction: 'up' | 'down') =>
    visibleEntries(listed, { ...NEWEST_FIRST, sort: { key: 'date', direction } }).map(({ title }) => title);
  expect(titlesIn('up')).toEqual([dates[0], dates[2], 'null', 'soon']);
  expect(titlesIn('down')).toEqual([dates[2], dates[0], 'null', 'soon']);
});

it.each([
  [true, {}, 'reference export edit delete'],
  [false, { caresForProducts: false }, 'export edit'],
  [true, { isMobile: true }, 'reference edit delete'],
  [false, { isNarrow: true }, 'reference edit'],
  [true, { isExpert: false }, ''],
  [true, { isExpert: false, isNarrow: true }, 'delete'],
])('a card (own: %s) offers an expert with %j: %s', (isMine, change, actions) => {
  const expert = { isExpert: true, caresForProducts: true, isMobile: false, isNarrow: false };
  expect(actionsOf(isMine, { ...expert, ...change }).join(' ')).toBe(actions);
});

it.each([
  ['pump', 'b', [{ id: 'pump', sections: ['a', 'b'] }]],
  ['pump', 'a', []],
  [
    'fan',
    'a',
    [
      { id: 'pump', sections: ['a'] },
      { id: 'fan', sections: ['a'] },
    ],
  ],
])('toggling the %s’s section %s', (parent, id, references) => {
  expect(toggleSection([{ id: 'pump', sections: ['a'] }], { id, parent })).toEqual(references);
});
