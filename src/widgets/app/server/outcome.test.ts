import { expect, test } from 'vitest';

import { endRecord } from './outcome.ts';
import { RestError } from './restClient.ts';

const headers = new Headers();

test.each([
  ['an answer', undefined, true],
  ['404, for the first answer was lost', new RestError('', { status: 404, data: {}, headers }), true],
  ['a refusal', new RestError('', { status: 409, data: {}, headers }), false],
  ['no answer', new RestError(''), false],
])('after a deletion with %s an edit goes, with its files, or stays', async (_, error, isGone) => {
  const works = new Map<string, object>([['course 5', { uploads: 'cover clip' }]]);
  const keptWork = {
    find: (name: string) => works.get(name),
    drop: (name: string) => works.delete(name),
  };
  const dropped: unknown[] = [];
  const call = async (_key: string, { id }: { id: string }) => dropped.push(id);
  const widgets = { keptWork, restClient: { call } } as unknown as Parameters<typeof endRecord>[0];
  const deletion = error ? Promise.reject(error) : Promise.resolve({});
  const outcome = await endRecord(widgets, 'course 5', deletion).catch((reason) => reason);
  expect(outcome).toBe(isGone ? undefined : error);
  expect(works.has('course 5')).toBe(!isGone);
  expect(dropped).toEqual(isGone ? ['cover', 'clip'] : []);
});
