import { expect, test } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { adoptOrphan } from './orphans.ts';

const file = (id: string) => ({ id, fileType: 'image' });
const noted = new Date('2026-01-01');
const ofProduct = {
  avatar: file('icon'),
  sections: [{ name: 'Care', files: [file('plan'), file('mine')] }],
  noted,
  loaded: { avatar: file('icon'), sections: [{ name: 'Care', files: [file('plan')] }] },
  sent: [{}],
};
const ofCall = {
  title: 'Pump',
  picture: { _id: 'old', contentType: 'image/png' },
  base: { title: 'P' },
  conflicts: { title: 'Fan' },
};

const answers: Record<string, number> = { deleted: 404, closed: 403, unknown: 0 };
async function get(id: string) {
  const status = answers[id];
  if (status !== undefined) throw new RequestError(status);
}

test.each([
  [
    'a deleted record: its own files are gone with it',
    { 'product deleted': ofProduct },
    {
      'product new': { sections: [{ name: 'Care', files: [file('mine')] }], noted, sent: [], isOrphan: true },
    },
  ],
  [
    'one that is no longer shared',
    { 'call closed': ofCall },
    { 'call new': { title: 'Pump', picture: ofCall.picture, sent: [], isOrphan: true } },
  ],
  ['one that is there', { 'product pump': ofProduct }, undefined],
  ['a server that says nothing', { 'product unknown': ofProduct }, undefined],
  ['a new one that is begun', { 'product new': {}, 'product deleted': ofProduct }, undefined],
  ['something else that is kept with it', { 'product deleted uploads': {} }, undefined],
])('%s', async (_, before, after: object | undefined) => {
  const kept = new Map<string, object>(Object.entries(before));
  const keptWork = {
    names: () => [...kept.keys()],
    find: <Work extends object>(name: string) => kept.get(name) as Partial<Work> | undefined,
    keep: (name: string, work: object) => void kept.set(name, work),
    drop: (name: string) => void kept.delete(name),
  };
  for (const kind of ['product', 'call']) await adoptOrphan(keptWork, kind, get);
  expect(Object.fromEntries(kept)).toEqual(after ?? before);
});
