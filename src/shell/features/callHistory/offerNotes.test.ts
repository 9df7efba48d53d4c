// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { UNSAVED_NOTES, type UnsavedNotes } from '../../../protocol/conference.ts';
import type { Role } from '../../../protocol/user.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import { editsFor } from './offerNotes.ts';
import plugin from './plugin.ts';

const before = { title: 'Pump', description: 'Leaks', tags: ['oil'] };
const record = { _id: 'c1', callID: 'c1', title: 'Pump', long_description: 'Leaks', tags: ['oil'] };
const work: UnsavedNotes = { callID: 'c1', before, notes: { ...before, description: 'Seal is worn' } };

async function leaveCall(stored: unknown, { role = 'expert' as Role, answer = {} as unknown } = {}) {
  const { shell, requests, enterCall, said } = await testShell({
    plugins: [plugin],
    page: 'conference',
    user: { _id: 'me', email: 'me@x.de', role },
    answers: {
      'GET /api/callControl/c1': stored,
      'GET /api/callControl/c2': { ...record, _id: 'c2', callID: 'c2' },
      'GET /api/callControl/c1/edit': { exists: true, editor: null },
      'POST /api/callControl/c1': answer,
    },
  });
  shell.app.trigger('register');
  await enterCall('c1');
  shell.keptWork.keep(UNSAVED_NOTES, work);
  shell.callControl.hangUp();
  const question = () =>
    shell.dialogs.open.get().at(-1)?.content.props as
      | { locals: { text: string; ok: string }; close(): void; cancel(): void }
      | undefined;
  const isKept = () => shell.keptWork.find(UNSAVED_NOTES) !== undefined;
  return { question, requests, isKept, said, shell, enterCall };
}

test.each(['expert', 'technician'] as const)(
  'notes that the %s had not saved when the call ended go into its record, if they want it',
  async (role) => {
    const { question, requests, isKept } = await leaveCall(record, { role });
    await vi.waitFor(() => expect(question()?.locals.text).toBe('Pump\nSeal is worn\noil'));
    question()!.close();
    await vi.waitFor(() => expect(isKept()).toBe(false));
    expect(requests.at(-1)).toMatchObject({ body: { title: 'Pump', long_description: 'Seal is worn' } });
  },
);

test('notes that a colleague saves in the same moment stay in the record', async () => {
  const lost = { ...record };
  const { question, requests, isKept } = await leaveCall(() => ({ ...lost }), {
    answer: () => {
      if (lost.long_description === 'Cracked') return {};
      lost.long_description = 'Cracked';
      throw new RequestError(409);
    },
  });
  await vi.waitFor(() => expect(question()).toBeDefined());
  question()!.close();
  await vi.waitFor(() => expect(isKept()).toBe(false));
  expect(requests.at(-1)).toMatchObject({ body: { long_description: 'Cracked\nSeal is worn' } });
});

test.each([
  ['may not change it', record, 403],
  ['finds none', 404, 404],
])(
  'whose notes the record does not take, because one %s, reads so, and can copy them',
  async (_, ...answers) => {
    const [stored, answer] = answers;
    const { question, isKept, shell } = await leaveCall(stored, { role: 'technician', answer });
    const copy = vi.spyOn(shell.app, 'copy').mockReturnValue();
    await vi.waitFor(() => expect(question()?.locals).toMatchObject({ ok: 'general.button.save' }));
    question()!.close();
    await vi.waitFor(() => expect(question()?.locals).toMatchObject({ ok: 'general.button.copy' }));
    expect(question()!.locals.text).toMatch(/^dialog.callhistory.text.notesRefused\n/);
    question()!.close();
    await vi.waitFor(() => expect(isKept()).toBe(false));
    expect([copy.mock.calls, question()]).toEqual([[['Pump\nSeal is worn\noil']], undefined]);
  },
);

test('the notes of another call that ended meanwhile are asked for next', async () => {
  const { question, shell } = await leaveCall(record);
  await vi.waitFor(() => expect(question()?.locals.text).toBe('Pump\nSeal is worn\noil'));
  const notes = { ...before, description: 'Valve is open' };
  shell.keptWork.keep(`${UNSAVED_NOTES} c2`, { ...work, callID: 'c2', notes });
  question()!.cancel();
  await vi.waitFor(() => expect(question()?.locals.text).toBe('Pump\nValve is open\noil'));
});

test('the question stands in nobody’s way in the next call, and comes back after it', async () => {
  const { question, isKept, shell, enterCall } = await leaveCall(record);
  await vi.waitFor(() => expect(question()?.locals.text).toBe('Pump\nSeal is worn\noil'));
  await enterCall('c2');
  expect(question()).toBeUndefined();
  expect(isKept()).toBe(true);
  shell.callControl.hangUp();
  await vi.waitFor(() => expect(question()?.locals.text).toBe('Pump\nSeal is worn\noil'));
});

test('notes whose author is signed out before the record has come are shown to nobody, and wait for them', async () => {
  const { answer, arrive } = lateAnswer();
  const { question, requests, isKept, shell } = await leaveCall(() => answer);
  await vi.waitFor(() => expect(requests.map(({ call }) => call)).toContain('GET /api/callControl/c1'));
  shell.auth.resetLoginInformation();
  arrive(record);
  for (let step = 0; step < 3; step++) await settle();
  expect(question()).toBeUndefined();
  shell.auth.setCurrentUser({ _id: 'me', role: 'expert' });
  expect(isKept()).toBe(true);
});

test('Escape and Back give no notes up: the next start asks again', async () => {
  const { question, isKept, shell } = await leaveCall({ ...record, endDate: '2026-01-01' });
  await vi.waitFor(() => expect(question()).toBeDefined());
  shell.dialogs.open.get().at(-1)!.cancel('escapeKeyDown');
  await vi.waitFor(() => {
    shell.app.trigger('register');
    expect(question()).toBeDefined();
  });
  expect(isKept()).toBe(true);
});

test('nobody is asked about notes that the call took after all', async () => {
  const { question, isKept } = await leaveCall({ ...record, long_description: 'Seal is worn' });
  await vi.waitFor(() => expect(isKept()).toBe(false));
  expect(question()).toBeUndefined();
});

test.each([
  ['only what was written', {}, {}, {}],
  [
    "below another's text",
    { long_description: 'Cracked' },
    {},
    { long_description: 'Cracked\nSeal is worn' },
  ],
  [
    'with a title that is too long for a record',
    {},
    { title: 'The pump behind the press' },
    { long_description: 'The pump behind the press\nSeal is worn' },
  ],
  ['beside new tags', { tags: ['metal'] }, { tags: ['oil', 'seal'] }, { tags: ['oil', 'seal', 'metal'] }],
])('the record takes them %s', (_, stored, written, expected) => {
  const call = { ...record, ...stored, owner: 'me', startDate: null, endDate: null, duration: '' };
  expect(editsFor({ before, notes: { ...work.notes, ...written } }, call)).toEqual({
    title: 'Pump',
    long_description: 'Seal is worn',
    tags: ['oil'],
    ...expected,
  });
});

test.each([
  ['', { location: 'Hall 3', long_description: 'Leaks' }],
  ['Hall 2', { long_description: 'Hall 3\nLeaks' }],
])('a line from the form of a record, saved over "%s", takes nothing from others', (location, expected) => {
  const call = { ...record, location, owner: 'me', startDate: null, endDate: null, duration: '' };
  const line = { field: 'location', text: 'Hall 3', before: '' } as const;
  expect(editsFor({ before, notes: before }, call, [line])).toEqual({
    title: 'Pump',
    tags: ['oil'],
    ...expected,
  });
});
