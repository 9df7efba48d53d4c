import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';

import type { CallQuery, StoredCallEntry } from '../../../src/protocol/callRecords.ts';
import { CALL_NOTES_LIMITS, type ParticipantRole } from '../../../src/protocol/conference.ts';
import type { ScheduledCall } from '../../../src/protocol/sessions.ts';
import { search } from '../../../src/shared/requests/rest.ts';
import { pagesOfPdf } from '../../core/documents/testing.ts';
import { openRecords } from '../../core/records.ts';
import { HOUR, MINUTE } from '../../core/time.ts';
import {
  connectClient,
  laterBy,
  request,
  restOf,
  signIn,
  startPlatform,
  startSession,
  type TestPlatform,
} from '../../testing.ts';
import { openCallRecords } from './table.ts';

type Name = 'expert' | 'technician' | 'lead' | 'colleague' | 'admin';

let platform: TestPlatform;
const tokens = { expert: '', technician: '', lead: '', colleague: '', admin: '' };

beforeAll(async () => {
  platform = await startPlatform();
  for (const name of ['expert', 'technician', 'lead', 'admin'] as const)
    tokens[name] = await signIn(platform, name);
  // An expert of the service center, who took part in nothing.
  tokens.colleague = await signIn(platform, 'aiko.adler');
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});
afterAll(() => platform.close());

const as = (name: Name) => restOf(platform, tokens[name]);
const read = (callID: string, name: Name = 'expert') => as(name)('GET /api/callControl/:callID', { callID });
const statusOf = async (name: Name, path: string, body?: object, method?: string) =>
  (await request(platform, `/api/callControl/${path}`, { token: tokens[name], body, method })).status;
const download = (path: string, name: Name = 'expert') =>
  fetch(`${platform.address}/api/callControl/${path}`, { headers: { Cookie: `token=${tokens[name]}` } });

test('a call is written down as it happens, and what was edited meanwhile stays', async () => {
  const { expert, customer, callID } = await startSession(platform);
  for (const message of ['It%20leaks.', 'My secret']) customer.act(callID, 'chat', { message });
  const secret = await expert.until(() =>
    expert.state()?.history.find(({ action }) => action.params.message === 'My secret'),
  );
  customer.act(callID, 'hide_history_entry', { id: secret.id });
  await expert.until(() => expert.state()?.history.some(({ isHidden }) => isHidden));

  const picture = await sharp({ create: { width: 8, height: 8, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  const data = `data:image/png;base64,${picture.toString('base64')}`;
  await request(platform, '/api/snapshots', {
    body: { callID, id: customer.serviceId, socketID: customer.socket.id, data },
  });
  await request(platform, '/api/snapshots/save', { token: expert.token, body: { callID, data } });

  expect(await statusOf('expert', callID, { location: 'Hall 2' })).toBe(200);
  expect(await statusOf('expert', `deleteCall/${callID}`, undefined, 'DELETE')).toBe(409);
  expect((await read(callID)).endDate).toBeUndefined();
  for (const member of [customer, expert]) member.act(callID, 'hang_up');

  await expect.poll(async () => (await read(callID)).endDate).toBeDefined();
  expect(await read(callID)).toMatchObject({
    owner: { _id: 'expert', email: 'expert@example.com' },
    location: 'Hall 2',
    participants: [{ name: 'Erik Expert' }, { id: customer.serviceId, name: 'Kim' }],
    chatMessages: [{ from: 'Kim', chatMessage: 'It leaks.' }],
    hasAttachments: true,
  });
  const photos = await as('expert')('GET /api/files/callphotos/:callID', { callID });
  expect(photos.filter(({ metadata }) => !metadata?.baseFile).map(({ metadata }) => metadata)).toMatchObject([
    { original: true, sharedWith: ['expert'] },
    { original: false, owner: 'expert' },
  ]);

  expect(await statusOf('expert', `deleteCall/${callID}`, undefined, 'DELETE')).toBe(200);
  expect(await as('expert')('GET /api/callControl/:callID/edit', { callID })).toEqual({
    exists: false,
    editor: null,
  });
  expect((await as('expert')('GET /api/files/photos')).map(({ _id }) => _id)).toContain(photos[0]?._id);
});

test('a call that a kill cut off ends at its last sign of life', async () => {
  const records = openRecords(platform.folder);
  const table = openCallRecords(records);
  const record = table.get('demo-call-30')!;
  table.save({ ...record, endedAt: undefined, aliveAt: record.startedAt + MINUTE });
  records.close();
  await platform.restart();
  expect(Date.parse((await read(record._id)).endDate ?? '')).toBe(record.startedAt + MINUTE);
});

test('a colleague sees a call only once its owner has shared it with their team', async () => {
  const paths = ['demo-call-1', 'demo-call-1/export/csv', '../files/callphotos/demo-call-1'];
  const statuses = () => Promise.all(paths.map((path) => statusOf('colleague', path)));
  const sharing = { team: ['service-center'], knowledgebase: true };
  await statusOf('lead', 'demo-call-1', sharing);
  expect(await statuses()).toEqual([404, 404, 404]);
  expect(await statusOf('admin', 'demo-call-1')).toBe(200);
  await statusOf('expert', 'demo-call-1', sharing);
  expect(await statuses()).toEqual([200, 200, 200]);
});

test.each<[Name, object, number]>([
  ['technician', { completed: true }, 403],
  ['expert', { title: 'x'.repeat(21) }, 400],
  ['expert', { endDate: '2001-01-01T00:00:00Z' }, 400],
  ['expert', { endDate: '2999-01-01T00:00:00Z' }, 400],
  ['expert', { team: ['partners'] }, 400],
])('the %s cannot write %j', async (name, body, status) => {
  expect(await statusOf(name, 'demo-call-6', body)).toBe(status);
  expect((await read('demo-call-6')).lastEditor).toBeUndefined();
});

test('who could write the notes in a call can save them for a day after it, and nothing else', async () => {
  const { expert, customer, callID, inviteID } = await startSession(platform);
  const technician = await connectClient(platform, { token: tokens.technician });
  await technician.join(callID, inviteID);
  const notes = { title: 'Pump', long_description: 'Valve V7 leaks', tags: ['oil'] };
  const save = () => statusOf('technician', callID, { ...notes, location: 'Hall 2', completed: true });
  const become = async (role: ParticipantRole) => {
    const id = 'technician@example.com';
    const find = () => expert.state()?.activeArea.participants.find((member) => member.id === id);
    expert.act(callID, 'moderate_participant_role', { role }, [id]);
    await expert.until(() => find()?.roles.includes(role));
  };
  await become('restricted');
  expect(await save()).toBe(403);
  await become('regular');
  technician.act(callID, 'hang_up');
  expect(await save()).toBe(200);
  await expert.until(() => expert.state()?.information.description === notes.long_description);

  for (const member of [customer, expert]) member.act(callID, 'hang_up');
  await expect.poll(async () => (await read(callID)).endDate).toBeDefined();
  expect(await save()).toBe(200);
  expect(await read(callID)).toMatchObject({ ...notes, location: '', completed: false });
  await statusOf('expert', `${callID}/edit`, { isEditing: true });
  expect(await save()).toBe(409);
  await statusOf('expert', `${callID}/edit`, { isEditing: false });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * HOUR });
  expect(await save()).toBe(403);
  vi.useRealTimers();
  await statusOf('expert', `deleteCall/${callID}`, undefined, 'DELETE');
});

test('what is written into the record between two meetings of a scheduled call is in the notes of the second', async () => {
  const startDate = Date.now() - MINUTE;
  const dates = { startDate, targetEndDate: startDate + HOUR, unlockDate: new Date(startDate).toISOString() };
  const plan = { title: 'Pmp', short_description: 'Noise', invitations: [{ user: 'technician' }], ...dates };
  const { data } = await request(platform, '/api/callControl-scheduling', {
    token: tokens.expert,
    body: plan,
  });
  const { callID, defaultInvitationID } = data as ScheduledCall;
  const [first, second] = await Promise.all([
    connectClient(platform, { token: tokens.expert }),
    connectClient(platform, { token: tokens.technician }),
  ]);
  await first.join(callID, defaultInvitationID);
  first.act(callID, 'hang_up');
  await expect.poll(async () => (await read(callID)).endDate).toBeDefined();

  expect(await statusOf('expert', callID, { long_description: 'Valve V7 leaks', tags: ['oil'] })).toBe(200);
  const renamed = { token: tokens.expert, body: { ...plan, title: 'Pump' } };
  expect((await request(platform, `/api/callControl-scheduling/${callID}`, renamed)).status).toBe(200);
  await second.join(callID, defaultInvitationID);
  const notes = { title: 'Pump', description: 'Valve V7 leaks', tags: ['oil'] };
  expect(second.state()?.information).toMatchObject(notes);
  // People with the link still read only the invitation's text, also once somebody has saved the notes.
  second.act(callID, 'conference_notes_save', { ...notes, tags: ['oil', 'valve'] });
  await expect.poll(async () => (await read(callID)).tags).toEqual(['oil', 'valve']);
  const invitation = `/api/callControl-scheduling/invitation/${callID}/${defaultInvitationID}`;
  expect((await request(platform, invitation)).data).toMatchObject({ short_description: 'Noise' });
  second.act(callID, 'hang_up');
  await expect.poll(() => statusOf('expert', `deleteCall/${callID}`, undefined, 'DELETE')).toBe(200);
});

test('a line is as long as the form allows, and a description takes what could be written in the call', async () => {
  const notes = 'a'.repeat(CALL_NOTES_LIMITS.description);
  const answers = [];
  for (const form of [
    { long_description: notes },
    { long_description: `${notes}b` },
    { title: 'T'.repeat(200) },
  ])
    answers.push(await statusOf('expert', 'demo-call-5', form));
  expect(answers).toEqual([200, 400, 400]);
});

test('who sends back a record that was changed since they read it writes over nobody', async () => {
  const callID = 'demo-call-5';
  const seen = await read(callID);
  expect(await statusOf('lead', callID, { ...seen, title: 'Pump' })).toBe(200);
  expect(await statusOf('expert', callID, { ...seen, title: 'Valve' })).toBe(409);
  expect((await read(callID)).title).toBe('Pump');
  expect(await statusOf('expert', callID, { ...(await read(callID)), title: 'Valve' })).toBe(200);
});

test('a lock keeps all but the solved mark from others, until it lapses', async () => {
  const [callID, lock] = ['demo-call-0', 'demo-call-0/edit'];
  const before = await read(callID);
  await statusOf('expert', lock, { isEditing: true });
  expect(await statusOf('lead', lock, { isEditing: true })).toBe(409);
  expect(await statusOf('lead', `deleteCall/${callID}`, undefined, 'DELETE')).toBe(409);
  await statusOf('lead', lock, { isEditing: false });
  await statusOf('lead', callID, { ...before, title: 'Mine', completed: false, startDate: '2020-01-01' });
  expect(await read(callID)).toEqual({
    ...before,
    completed: false,
    lastEditor: 'lead@example.com',
    lastEditDate: expect.any(String),
  });

  const editorAfter = async (minutes: number) => {
    vi.spyOn(performance, 'now').mockImplementation(laterBy(minutes * MINUTE));
    return (await as('lead')('GET /api/callControl/:callID/edit', { callID })).editor;
  };
  expect(await editorAfter(4)).toBe('expert@example.com');
  await statusOf('expert', lock, { isNewEditDate: true });
  expect([await editorAfter(4), await editorAfter(2)]).toEqual(['expert@example.com', null]);
});

const midnightOf = ({ startDate }: StoredCallEntry) =>
  new Date(new Date(startDate ?? '').setHours(0, 0, 0, 0)).toISOString();

test('each filter leaves out what it should', async () => {
  const all = await as('expert')('GET /api/callControl');
  expect(all.length).toBeGreaterThanOrEqual(40);
  expect(all.at(-1)?.callID).toBe('demo-call-0');
  const day = midnightOf(all[5]!);
  const cases: [Partial<CallQuery>, (call: StoredCallEntry) => unknown][] = [
    [{ dateFrom: day, dateTo: day }, (call) => call === all[5]],
    [{ status: 'Not solved' }, ({ completed }) => !completed],
    [{ knowledgebase: 'Show knowledgebase only' }, ({ knowledgebase }) => knowledgebase],
    [{ knowledgebase: 'Show mine only' }, ({ owner }) => JSON.stringify(owner).includes('"expert"')],
    [{ team: 'field-service' }, ({ team }) => team?.includes('field-service')],
    [
      { participant: 'lead@example.com' },
      ({ participants }) => participants?.some(({ name }) => name === 'Lea Lead'),
    ],
    [{ searchText: ' HYDRAULICS  handbuch' }, ({ title }) => title === 'Größe der Dichtung'],
    [
      { searchText: '482 913 657 kim' },
      ({ participants }) => participants?.some(({ name }) => name === 'Kim Customer'),
    ],
  ];
  for (const [query, fits] of cases) {
    const { data } = await request(platform, `/api/callControl/filteredCalls${search(query)}`, {
      token: tokens.expert,
    });
    expect(data, JSON.stringify(query)).toEqual(all.filter(fits));
    expect(all.filter(fits).length % all.length, JSON.stringify(query)).toBeGreaterThan(0);
  }
});

test('the exports speak the language of their reader', async () => {
  const profile = { token: tokens.lead, method: 'PUT', body: { name: 'Lea Lead', language: 'hu' } };
  expect((await request(platform, '/api/users/me', profile)).status).toBe(200);
  const list = await download('export/csv', 'lead');
  expect(list.headers.get('Content-Disposition')).toContain(encodeURIComponent('Hívásnapló.csv'));
  expect(await list.text()).toContain('Cím,Hívás,');
});

test('the exports hold exactly the chosen calls, in every script', async () => {
  const pdf = await download(
    `export/pdf${search({ calls: '["demo-call-3","demo-call-1","demo-call-8"]' })}`,
    'technician',
  );
  const content = Buffer.from(await pdf.arrayBuffer());
  const text = (await pagesOfPdf(content)).join('\n');
  expect(text.match(/demo-call-\d+/g)).toEqual(['demo-call-3', 'demo-call-1']);
  for (const words of ['ポンプの異音', 'Die Größe steht nicht im Handbuch.', 'Tara Technician'])
    expect(text).toContain(words);
  expect(content.toString('latin1').match(/DCTDecode/g)).toHaveLength(2);

  await statusOf('expert', 'demo-call-3', { location: '=cmd()' });
  const [head, ...lines] = (await (await download('export/csv?searchText=ポンプ')).text())
    .trim()
    .split('\r\n');
  expect(head).toMatch(/^Title,Call,/);
  expect(lines.map((line) => line.split(',')[0])).toEqual(Array(5).fill('Pump 2: ポンプの異音'));
  expect(lines.at(-1)).toContain(",'=cmd(),");

  const one = await download('demo-call-1/export/pdf');
  expect(one.headers.get('Content-Disposition')).toContain("UTF-8''Gr%C3%B6%C3%9Fe%20der%20Dichtung.pdf");
  const sixteen = JSON.stringify(Array.from({ length: 16 }, (_, place) => `demo-call-${place}`));
  expect((await download(`export/pdf${search({ calls: sixteen })}`)).status).toBe(400);
  expect((await fetch(`${platform.address}/api/callControl/export/csv`)).status).toBe(401);
});

test('a call lasts as long as it lasted, although the clock is put back', async () => {
  const { expert, customer, callID } = await startSession(platform);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - HOUR });
  for (const client of [customer, expert]) client.act(callID, 'hang_up');
  const { startDate, endDate } = await vi.waitFor(async () => {
    const record = await read(callID);
    expect(record.endDate).toBeTruthy();
    return record;
  });
  const length = Date.parse(endDate!) - Date.parse(startDate!);
  expect(length).toBeGreaterThan(0);
  expect(length).toBeLessThan(MINUTE);
});
