// @vitest-environment happy-dom
import { afterEach, describe, expect, it, vi } from 'vitest';

import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { startWidgets } from '../../../app/testing.ts';
import { createEditor } from './editor.ts';
import { changeParticipants, endAt, faultOf, formOf, requestOf, startAt } from './editorRules.ts';
import { editorSlice } from './editorSlice.ts';

afterEach(() => vi.unstubAllGlobals());

const config = { timeSpanInMinutesCallDuration: 60, timeSpanInMinutesCallMinDuration: 15 };
const on = (time: string) => new Date(`2025-10-${time}Z`);
const tara = { _id: 'tara', name: 'Tara', email: 'tara@example.com', role: 'technician' as const };

const stored = {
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
    expect(faultOf({ ...form, nowDate: on('25T09:00'), config })).toBeNull();
    expect(faultOf({ ...form, nowDate: on('27T09:00'), config })).toBe('start');
    expect(requestOf(form)).toEqual({
      ...stored,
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
    const asked: { request: string; answer(body: unknown, status?: number): void }[] = [];
    vi.stubGlobal(
      'fetch',
      (address: string, { method }: RequestInit) =>
        new Promise((resolve) => {
          asked.push({
            request: `${method} ${address}`,
            answer: (body, status) => resolve(Response.json(body, { status })),
          });
        }),
    );
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { widgets } = startWidgets();
    const find = (part: string) => asked.findLast(({ request }) => new RegExp(part).test(request));
    const { dispatch, getState } = widgets.widgetsStore;
    return { editor: widgets.service(createEditor), find, dispatch, form: () => editorSlice.of(getState()) };
  }

  it('never holds one call in the form of another', async () => {
    const { editor, find, form } = setUp();
    editor.open('first');
    editor.open('second');
    find('/first')!.answer(stored);
    find('/second')!.answer({}, 500);
    await vi.waitUntil(() => form().error);
    expect(form()).toMatchObject({ title: '', originalCall: undefined });
  });

  it('files contacts under the mode that asked, and has dates although they fail', async () => {
    const { editor, find, form } = setUp();
    editor.open('');
    const teams = editor.requestContacts({ contactsMode: 'Team' });
    find('alphabet')!.answer([tara]);
    await vi.waitUntil(() => form().contactsAZ.length);
    expect(form()).toMatchObject({ contactsTeam: [], showLoader: true });
    find('team')!.answer({}, 500);
    await teams;
    expect(form()).toMatchObject({ contactsError: true, showLoader: false });
    expect(form().endDate.getTime()).toBeGreaterThan(Date.now());
  });

  it('deletes a replaced picture, but only after the update has succeeded', async () => {
    const { editor, find, form, dispatch } = setUp();
    editor.open('c');
    find('scheduling/c')!.answer(stored);
    await vi.waitUntil(() => form().originalCall);
    const joinPreviewImage = { ...stored.joinPreviewImage!, _id: 'new' };
    dispatch(editorSlice.action('SCHEDULING/ADD_JOIN_PREVIEW_IMAGE', { joinPreviewImage }));

    const failing = editor.save('c');
    find('POST')!.answer({}, 500);
    await expect(failing).rejects.toThrow('500');
    expect([find('DELETE'), form().title, form().isSaving]).toEqual([undefined, 'Pump', false]);
    const saving = editor.save('c');
    find('POST')!.answer({});
    await saving;
    expect(find('DELETE')?.request).toContain('files/old');
  });
});
