import { expect, it, vi } from 'vitest';

import { fakeHttp } from '../../../core/fakes.ts';
import { createCustomTags, createCustomtags, type Tagged } from './customTags.ts';
import { tagsOf } from './tagsOf.ts';

const answers = {
  'GET /api/customField/': [
    { _id: '1', color: 'FFCC00', priority: 5 },
    { _id: '2', color: '1D5FA8' },
    { _id: '3', color: '2E7D4F', priority: '5' },
  ],
};
const needs = (answers: Record<string, unknown>) => ({
  http: fakeHttp({ data: { token: null } } as never, answers).http,
  logger: { error: vi.fn() } as never,
});
const worker = (): Tagged => ({
  customValues: [
    { id: '2', value: ['Deutsch'] },
    { id: 1 as never, value: ['Lathes', 'Presses'] },
    { id: 'deleted', value: ['?'] },
    { id: '3', value: ['Robots'] },
  ],
});
const textsOf = ({ tags = [] }: Tagged) => tags.map(({ text }) => text);

it('tags users and groups of them, in the colours of the skills', async () => {
  const [user, member] = [worker(), worker()];
  const done = vi.fn<(entries: unknown) => void>();
  const entries = [user, { user: [member, {}] }, {}];
  await createCustomTags(needs(answers)).makeTags(entries, done);
  expect(done).toHaveBeenCalledWith(entries);
  expect(user.tags?.[1]).toEqual({ text: 'Lathes', color: '#FFCC00' });
  const texts = ['Deutsch', 'Lathes', 'Presses', 'Robots'];
  expect([user, member].map(textsOf)).toEqual([texts, texts]);
});

it('passes over what is no value of a skill', () => {
  const customValues = [null, { id: '2' }, { id: '2', value: null }, { id: '3', value: 'Robots' }] as never;
  const tags = tagsOf({ customValues }, answers['GET /api/customField/']);
  expect(tags).toEqual([{ text: 'Robots', color: '#2E7D4F' }]);
});

it('puts the most important tags first, and the others as they came', async () => {
  const user = worker();
  await createCustomtags(needs(answers)).makeTags([user], () => {});
  expect(textsOf(user)).toEqual(['Lathes', 'Presses', 'Robots', 'Deutsch']);
});

it('tells when nobody knows the skills', async () => {
  const done = vi.fn<(entries: unknown) => void>();
  await createCustomTags(needs({ 'GET /api/customField/': 503 })).makeTags([worker()], done);
  expect(done).toHaveBeenCalledWith(null);
});
