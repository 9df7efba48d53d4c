import { expect, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { endRecord } from './outcome.ts';

vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

const lost = new RequestError(0);

test.each([
  ['an answer', [], true],
  ['an answer that got lost', [lost, lost], true],
  ['a refusal', [new RequestError(409)], false],
  ['no answer', [lost, lost, lost, lost, lost], false],
])('after a deletion with %s an edit goes, with its files, or stays', async (_, errors, isGone) => {
  const [error] = errors;
  const works = new Map<string, object>([['course 5', { uploads: 'cover clip' }]]);
  const keptWork = {
    find: (name: string) => works.get(name),
    drop: (name: string) => works.delete(name),
  };
  const dropped: unknown[] = [];
  const call = async (_key: string, { id }: { id: string }) => dropped.push(id);
  const widgets = { keptWork, restClient: { call } } as unknown as Parameters<typeof endRecord>[0];
  const remove = async () => {
    const failure = errors.shift();
    if (failure) throw failure;
  };
  const outcome = await endRecord(widgets, 'course 5', remove).catch((reason) => reason);
  expect(outcome).toBe(isGone ? undefined : error);
  expect([...works.keys()]).toEqual(isGone ? [] : ['course 5']);
  expect(dropped).toEqual(isGone ? ['cover', 'clip'] : []);
});
