// @vitest-environment happy-dom
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';

import type { ScheduledCall, ScheduledCallRequest } from '../../../../protocol/sessions.ts';
import { wholeMinutes } from '../../../../shared/rules/callLength.ts';
import { startWidgets } from '../../../app/testing.ts';
import { createAgenda } from '../agenda/agenda.ts';
import { createEditor } from './editor.ts';
import { changeParticipants, endAt, faultOf, formOf, requestOf, startAt } from './editorRules.ts';
import { editorSlice } from './editorSlice.ts';

vi.mock('../../../../shared/pause.ts', () => ({ pause: async () => {} }));

afterEach(() => vi.unstubAllGlobals());

const config = { timeSpanInMinutesCallDuration: 60, timeSpanInMinutesCallMinDuration: 15 };
const on = (time: string) => new Date(`2025-10-${time}Z`);
const tara = { _id: 'tara', name: 'Tara', email: 'tara@example.com', role: 'technician' as const };

const owner = { _id: 'me', name: 'Erik', email: 'erik@example.com' };
const stored = {
  owner,
  title: 'Pump',
  short_description: 'Leaks',
  long_description_html: '<p>Gloves</p>',
  location: 'Hall 4',
  startDate: '2025-10-26T01:30:00.500Z',
  targetEndDate: '2025-10-26T01:45:00.100Z',
  unlockDate: '2025-10-26T01:22:30.500Z',
  invitations: [
    { inviteID: '1', user: tara },
    { inviteID: '2', email: 'jane@example.org' },
    { inviteID: '3' },
  ],
  waitingArea: true,
  trainingCall: true,
  joinPreviewImage: { _id: 'old', filename: 'a.png', contentType: 'image/png' },
} as ScheduledCall;

describe('the dates', () => {
  it.each([
    ['25T23:30', '25T23:30', '26T00:30'],
    ['01T10:00', '25T09:00', '25T10:00'],
    [null, '25T09:00', '25T10:00'],
  ])('a start at %s', (start, startDate, endDate) => {
    const dates = startAt(start ? on(start) : null, { nowDate: on('25T09:00'), config });
    expect(dates).toEqual({ startDate: on(startDate), endDate: on(endDate) });
  });

  it.each([
    ['25T10:05', '25T10:15'],
    ['26T10:00', '26T10:00'],
    ['26T10:01', '26T10:00'],
    [null, '25T11:00'],
  ])('an end at %s', (end, endDate) => {
    expect(
      endAt(end ? on(end) : null, { startDate: on('25T10:00'), nowDate: on('25T09:00'), config }),
    ).toEqual(on(endDate));
  });

  it('a call that is opened and saved unchanged is sound and keeps everything', () => {
    const form = formOf(stored);
    const opened = { ...form, nowDate: on('25T09:00'), config };
    expect(faultOf(opened, Number(on('25T09:00')))).toBeNull();
    // The form stood open until the call was over.
    expect(faultOf(opened, Number(on('27T09:00')))).toBe('start');
    expect(requestOf(form)).toEqual({
      ...stored,
      owner: undefined,
      timeZone: expect.any(String),
      startDate: Date.parse(stored.startDate),
      targetEndDate: Date.parse(stored.targetEndDate!),
      invitations: [{ user: 'tara' }, { email: 'jane@example.org' }],
    });
  });
});

it.each([
  ['a contact by address', [], { data: { email: tara.email }, input: true }, [tara]],
  ['a host without a dot', [], { data: { email: 'a@b' }, input: true }, [{ email: 'a@b' }]],
  ['a contact once more', [tara], { data: tara }, []],
  ['an address once more', [tara], { data: { email: tara.email }, input: true }, null],
  ['the own address', [], { data: { email: 'me@example.com' }, input: true, isSelf: true }, null],
  ['no address', [], { data: { email: 'jane@example.' }, input: true }, null],
])('participants: %s', (_, before, change, after) => {
  expect(changeParticipants(before, change, [{ rowHeader: 'T' }, tara])).toEqual(after);
});

describe('with a server', () => {
  function setUp() {
    const asked: {
      request: string;
      body: ScheduledCallRequest;
      answer(body: unknown, status?: number): void;
      lose(): void;
    }[] = [];
    vi.stubGlobal(
      'fetch',
      (address: string, { method, body }: RequestInit) =>
        new Promise((resolve, reject) => {
          asked.push({
            request: `${method} ${address}`,
            body: typeof body === 'string' ? JSON.parse(body) : undefined,
            answer: (body, status) => resolve(Response.json(body, { status })),
            lose: () => reject(new TypeError('Failed to fetch')),
          });
        }),
    );
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { widgets } = startWidgets();
    const find = (part: string) => asked.findLast(({ request }) => new RegExp(part).test(request));
    const { dispatch, getState } = widgets.widgetsStore;
    const form = () => editorSlice.of(getState());
    const editor = widgets.service(createEditor);
    const agenda = widgets.service(createAgenda);
    const { draft } = editor;
    /** Opens the editor while the server holds `call`. */
    async function open(callID: string, call = stored) {
      const before = asked.length;
      const leave = editor.open(callID);
      const isAsked = () =>
        asked.slice(before).some(({ request }) => request.endsWith(`scheduling/${callID}`));
      if (callID) await vi.waitUntil(isAsked);
      if (callID) find(`scheduling/${callID}`)!.answer(call);
      await vi.waitUntil(() => draft.visit.get().phase === 'open');
      return leave;
    }
    const keptUploads = (name: string) => widgets.keptWork.find<{ uploads: string }>(name)?.uploads;
    /** Meets every look for what a save without an answer has done. */
    async function onLooks(saving: Promise<unknown>, meet: (look: (typeof asked)[number]) => void) {
      find('POST')!.lose();
      const timer = setInterval(() => find('.')!.request.startsWith('GET') && meet(find('.')!));
      return saving.finally(() => clearInterval(timer));
    }
    return { agenda, editor, draft, open, asked, find, dispatch, form, keptUploads, onLooks };
  }

  it('never holds one call in the form of another', async () => {
    const { editor, draft, find, form } = setUp();
    editor.open('first')();
    editor.open('second');
    await vi.waitUntil(() => find('/second'));
    find('/second')!.answer({}, 500);
    await vi.waitUntil(() => draft.visit.get().phase === 'failed');
    expect([find('/first'), form().title]).toEqual([undefined, '']);
  });

  it.each([403, 404])('offers no further try for a call that is answered with %i', async (status) => {
    const { editor, draft, find } = setUp();
    editor.open('first');
    await vi.waitUntil(() => find('/first'));
    find('/first')!.answer({}, status);
    await vi.waitUntil(() => draft.visit.get().phase !== 'opening');
    expect(draft.visit.get().phase).toBe('deleted');
  });

  it('files contacts under the mode that asked, and has dates although they fail', async () => {
    const { editor, open, find, form } = setUp();
    await open('');
    const teams = editor.requestContacts({ contactsMode: 'Team' });
    find('alphabet')!.answer([tara]);
    await vi.waitUntil(() => form().contactsAZ.length);
    expect(form()).toMatchObject({ contactsTeam: [], showLoader: true });
    find('team')!.answer({}, 500);
    await teams;
    expect(form()).toMatchObject({ contactsError: true, showLoader: false });
    expect(form().endDate.getTime()).toBeGreaterThan(Date.now());
  });

  it('takes a call as short as the server does, also when no agenda was open before', async () => {
    const { open, form } = setUp();
    await open('c', { ...stored, targetEndDate: '2025-10-26T01:35:00.500Z' });
    expect(faultOf({ ...form(), nowDate: on('25T09:00') }, Number(on('25T09:00')))).toBeNull();
  });

  it('gives an unfinished call back to the next visit, on the call as it is by then', async () => {
    const { editor, draft, open, form, dispatch } = setUp();
    const leave = await open('c');
    dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Valve'));
    for (const email of [tara.email, 'mine@example.org']) editor.participantsChanged({ data: { email } });
    dispatch(editorSlice.action('SCHEDULING/EXTERN_PARTICIPANT_CHANGED', 'jane@'));
    leave();
    // Somebody else has moved the call and invited a guest.
    const invitations = [...stored.invitations!, { inviteID: '4', email: 'theirs@example.org' }];
    const comeBack = await open('c', { ...stored, location: 'Hall 5', invitations });
    expect(draft.visit.get()).toMatchObject({ isRestored: true, isOvertaken: true });
    const invited = form().participants.map(({ email }) => email);
    expect(invited.toSorted()).toEqual(['jane@example.org', 'mine@example.org', 'theirs@example.org']);
    expect(form()).toMatchObject({ title: 'Valve', location: 'Hall 5', externParticipant: 'jane@' });

    draft.discard();
    comeBack();
    await open('c');
    expect(form().title).toBe('Pump');
  });

  it('is no other because somebody who is invited has another name', async () => {
    const { editor, draft, open, form, dispatch } = setUp();
    const leave = await open('c');
    dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Valve'));
    editor.participantsChanged({ data: { _id: 'tom', name: 'Tom', email: 'tom@example.com' } });
    leave();
    const user = { ...tara, name: 'Tara Adams' };
    await open('c', { ...stored, invitations: [{ user }, ...stored.invitations!.slice(1)] } as ScheduledCall);
    expect(draft.visit.get()).toMatchObject({ isRestored: true, isOvertaken: false });
    expect(form().participants.map(({ name }) => name)).toEqual(['Tara Adams', undefined, 'Tom']);
  });

  it.each([
    ['that nobody has chosen moves on with its length', undefined, '25T09:20', '25T09:50'],
    ['that somebody has chosen stays', on('25T09:10'), '25T09:10', '25T09:30'],
    ['of a form in which nothing is written is that of the new visit', null, '25T09:20', '25T10:20'],
  ])('after an interruption, a start %s', async (_, chosen, startDate, endDate) => {
    vi.useFakeTimers({ toFake: ['Date'], now: on('25T09:00') });
    onTestFinished(() => void vi.useRealTimers());
    const { open, form, dispatch } = setUp();
    const leave = await open('');
    if (chosen !== null) {
      dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Pump'));
      if (chosen) dispatch(editorSlice.action('SCHEDULING/START_DATE_CHANGED', chosen));
      dispatch(editorSlice.action('SCHEDULING/END_DATE_CHANGED', on('25T09:30')));
    }
    leave();
    vi.setSystemTime(on('25T09:20'));
    await open('');
    const minutes = [form().startDate, form().endDate].map(wholeMinutes);
    expect(minutes).toEqual([startDate, endDate].map((time) => wholeMinutes(on(time))));
  });

  it('whoever cancels a call finds nothing of what they had begun to change in it in a new one', async () => {
    const { agenda, open, find, form, dispatch } = setUp();
    const leave = await open('c');
    dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Valve'));
    leave();
    const cancelling = agenda.requestRemoveCall('c');
    find('DELETE')!.answer({});
    await cancelling;
    const opening = open('');
    await new Promise(setImmediate);
    find('scheduling/c')!.answer({}, 404);
    await opening;
    expect(form().title).toBe('');
  });

  it.each([
    ['Hall 9', false],
    ['Hall 5', true],
  ])(
    'after a save without an answer, a call that is in %s by then was changed by others: %s',
    async (location, isOvertaken) => {
      const { draft, open, find, dispatch, onLooks } = setUp();
      const before = { ...stored, invitations: [{ user: tara }] };
      const leave = await open('c', before);
      dispatch(editorSlice.action('SCHEDULING/LOCATION_CHANGED', 'Hall 9'));
      const saving = draft.save();
      await vi.waitUntil(() => find('POST'));
      expect(await onLooks(saving, (look) => look.lose())).toMatch(/unanswered$/);
      leave();
      await open('c', { ...before, location });
      expect(draft.visit.get()).toMatchObject({ isOvertaken, isRestored: isOvertaken });
    },
  );

  it('a call that is cancelled while somebody changes it becomes a new one only by choice', async () => {
    const { draft, open, find, dispatch } = setUp();
    await open('c');
    dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Valve'));
    const compared = draft.compare();
    find('scheduling/c')!.answer({}, 404);
    expect([await compared, find('POST')]).toEqual(['deleted', undefined]);
    const saving = draft.save();
    await vi.waitUntil(() => find('POST .*scheduling$'));
    find('POST .*scheduling$')!.answer({});
    expect([await saving, find('POST')!.body]).toMatchObject([
      true,
      { title: 'Valve', joinPreviewImage: null },
    ]);
  });

  it('plans a call once, though the answer got lost and somebody presses again', async () => {
    const { editor, draft, open, asked, find, dispatch } = setUp();
    await open('');
    dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Pump'));
    editor.participantsChanged({ data: tara });
    const first = draft.save();
    await vi.waitUntil(() => find('POST'));
    const { body } = find('POST')!;
    // The owner comes along without being asked.
    const invitations = [{ user: owner }, { user: tara }];
    const made = { ...stored, ...body, startDate: new Date(body.startDate), callID: 'c', invitations };
    find('POST')!.lose();
    await vi.waitUntil(() => find('GET .*scheduling$'));
    find('GET .*scheduling$')!.answer([{ ...made, targetEndDate: new Date(body.targetEndDate) }]);
    await first;
    expect(asked.filter(({ request }) => request.startsWith('POST'))).toHaveLength(1);
  });

  it.each([
    ['has changed it', 'Hall 9', [tara], 1],
    ['has not changed the place', 'Hall 4', [tara], 2],
    [
      'has a guest of somebody else, too',
      'Hall 9',
      [tara, owner, { ...owner, _id: 'tom', email: 'tom@example.com' }],
      1,
    ],
  ])(
    'an update without an answer is sent until the server has it: it %s',
    async (_, location, people, count) => {
      const { draft, open, asked, find, dispatch, onLooks } = setUp();
      const before = { ...stored, invitations: [{ user: tara }] };
      await open('c', before);
      dispatch(editorSlice.action('SCHEDULING/LOCATION_CHANGED', 'Hall 9'));
      const saving = draft.save();
      await vi.waitUntil(() => find('POST'));
      const posts = () => asked.filter(({ request }) => request.startsWith('POST'));
      void vi
        .waitUntil(() => posts()[1], { timeout: 5000 })
        .then(
          (again) => again!.answer({}),
          () => {},
        );
      // A file's record grows on the server.
      const joinPreviewImage = { ...stored.joinPreviewImage!, metadata: {} };
      const invitations = people.map((user) => ({ user }));
      const call = { ...before, location, joinPreviewImage, invitations };
      expect([await onLooks(saving, (look) => look.answer(call)), posts().length]).toEqual([true, count]);
    },
  );

  it.each([
    ['was made', '', true],
    ['was not made', '', false],
    ['was changed', 'c', true],
    ['was not changed', 'c', false],
  ])('who gives up a call that %s without an answer leaves it whole', async (_, callID, isStored) => {
    const { draft, open, find, dispatch, keptUploads, onLooks } = setUp();
    await open(callID);
    const joinPreviewImage = { ...stored.joinPreviewImage!, _id: 'new' };
    dispatch(editorSlice.action('SCHEDULING/ADD_JOIN_PREVIEW_IMAGE', { joinPreviewImage }));
    // A sign-out deletes these.
    expect(keptUploads(`call ${callID || 'new'}`)).toBe('new');
    const saving = draft.save();
    await vi.waitUntil(() => find('POST'));
    expect(await onLooks(saving, (look) => look.lose())).toMatch(/unanswered$/);
    expect(keptUploads(`call ${callID || 'new'}`)).toBe('');

    const before = find('.');
    draft.discard();
    const call = { ...stored, callID: 'c', ...(isStored && { joinPreviewImage }) };
    await vi.waitUntil(() => find('.') !== before);
    find('.')!.answer(callID ? call : [call]);
    await new Promise(setImmediate);
    find('scheduling/c')?.answer(call);
    await new Promise(setImmediate);
    expect(Boolean(find('DELETE .*files/new'))).toBe(!isStored);
  });

  it.each([
    [{ scheduledCallId: null }, true],
    [{ owner: 'me' }, false],
  ])('after the update has succeeded, a replaced picture with %j goes: %s', async (metadata, isGone) => {
    const { draft, open, find, form, dispatch } = setUp();
    await open('c');
    const joinPreviewImage = { ...stored.joinPreviewImage!, _id: 'new' };
    dispatch(editorSlice.action('SCHEDULING/ADD_JOIN_PREVIEW_IMAGE', { joinPreviewImage }));

    const failing = draft.save();
    find('POST')!.answer({}, 500);
    expect([await failing, find('DELETE'), form().title]).toEqual([false, undefined, 'Pump']);
    const compared = draft.compare();
    find('scheduling/c')!.answer(stored);
    await compared;
    const saving = draft.save();
    find('POST')!.answer({});
    await saving;
    await vi.waitUntil(() => find('files/info/old'));
    find('files/info/old')!.answer({ metadata });
    await new Promise(setImmediate);
    expect(Boolean(find('DELETE')?.request.endsWith('files/old'))).toBe(isGone);
  });
});
