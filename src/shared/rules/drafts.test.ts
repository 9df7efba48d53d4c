import { expect, test } from 'vitest';

import { settled } from './conflicts.ts';
import { catchUp, fitted } from './drafts.ts';

const photo = { id: 'photo', fileType: 'image' };
const step = (id: string, en: string, files: object[] = []) => ({ id, title: { en, de: '' }, files });
const base = { title: { en: 'Filter', de: '' }, steps: [step('a', 'Open', [photo]), step('b', 'Close')] };

type Record = typeof base;
const of = (changes: Partial<Record>): Record => ({ ...base, ...changes });

/** What comes of it with my version in all conflicts, and with theirs. */
function endings(record: Record, theirs: Record, sent: Record[] = []) {
  const next = catchUp({ record, base, sent, conflicts: [] }, theirs);
  const { conflicts, isOvertaken } = next;
  return {
    isOvertaken,
    conflicts: conflicts.map(
      ({ path, hasLostFiles }) => path.join('.') + (hasLostFiles ? ' without files' : ''),
    ),
    mine: settled(next.record, conflicts, []).steps,
    theirs: settled(next.record, conflicts, conflicts).steps,
  };
}

test('a step that one has deleted and the other has changed stays or goes by choice, and never names files that are gone', () => {
  const [, close] = base.steps;
  const written = step('a', 'Open it', [photo, { id: 'mine', fileType: 'image' }]);
  expect(endings(of({ steps: [written, close!] }), of({ steps: [close!] }))).toEqual({
    isOvertaken: true,
    conflicts: ['steps.a without files'],
    mine: [step('a', 'Open it', [{ id: 'mine', fileType: 'image' }]), close],
    theirs: [close],
  });
  expect(endings(of({ steps: [close!] }), of({ steps: [written, close!] }))).toEqual({
    isOvertaken: true,
    conflicts: ['steps.a'],
    mine: [close],
    theirs: [written, close],
  });
});

test('what a lost save of my own has changed is nobody else’s change, also where I have written on', () => {
  const [, close] = base.steps;
  const sent = of({ steps: [step('a', 'Open it'), close!, step('new', 'Clean')] });
  const written = of({ steps: [step('a', 'Open it wide'), close!, step('new', 'Clean it')] });
  // The server adds to what it stores.
  const stored = of({ steps: sent.steps.map((one) => ({ ...one, _id: one.id })) });
  expect(endings(written, stored, [sent])).toMatchObject({
    isOvertaken: false,
    conflicts: [],
    mine: [{ title: { en: 'Open it wide' } }, {}, { title: { en: 'Clean it' } }],
  });
  const others = of({ steps: [...stored.steps.slice(0, 1), step('b', 'Shut'), ...stored.steps.slice(2)] });
  expect(endings(written, others, [sent])).toMatchObject({ isOvertaken: true, conflicts: [] });
  // Nothing of it was stored.
  expect(
    endings(of({ steps: [close!] }), of({ title: { en: 'Pump', de: '' } }), [of({ steps: [close!] })]).mine,
  ).toEqual([close]);
});

test('nobody’s choice is forgotten when the record changes once more', () => {
  const mine = of({ title: { en: 'Mine', de: '' } });
  const first = catchUp(
    { record: mine, base, sent: [], conflicts: [] },
    of({ title: { en: 'Theirs', de: '' } }),
  );
  const second = catchUp(first, of({ title: { en: 'Theirs', de: 'Ihre' } }));
  expect(second.conflicts).toEqual([{ path: ['title', 'en'], mine: 'Mine', theirs: 'Theirs' }]);
  expect(second.record.title).toEqual({ en: 'Mine', de: 'Ihre' });
});

test('of what another version has kept stays what fits', () => {
  const blank = { title: {}, steps: [], icon: null, parent: null, finalized: false };
  const kept = { title: { en: 'Filter' }, steps: null, icon: [], parent: 'drives', tags: 3 };
  expect(fitted(kept, blank)).toEqual({ ...blank, title: { en: 'Filter' }, parent: 'drives' });
});

test('who else may see a record is taken over without a word', () => {
  const draft = { record: { ...base, sharedWithUsers: ['kim'] }, sent: [], conflicts: [] };
  const next = catchUp({ ...draft, base: draft.record }, { ...base, sharedWithUsers: ['kim', 'lea'] });
  expect(next).toMatchObject({ isOvertaken: false, record: { sharedWithUsers: ['kim', 'lea'] } });
});
