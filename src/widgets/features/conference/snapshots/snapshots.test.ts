// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import type { Participant } from '../../../../protocol/conference.ts';
import type { UserRecord } from '../../../../protocol/user.ts';
import { meSlice } from '../../../app/user/userSlice.ts';
import { createConference } from '../conference.ts';
import { connected, member, showPart } from '../controls/testing.tsx';
import { createNotices } from '../notices/notices.ts';
import { createSnapshotActions } from './snapshotActions.ts';
import { createSnapshots, followPhotoRequests } from './snapshots.ts';
import { createSnapshotService } from './snapshotService.ts';

const [eve, carl] = [member('Eve'), member('Carl')];
const image = Object.assign(new Image(), { src: 'data:image/jpeg;base64,AA==' });
const withLive = (who: Participant, live: Partial<Participant['live']>) => ({
  ...who,
  live: { ...who.live, ...live },
});

async function lookAtSnapshot() {
  const part = await showPart(null, connected(eve, carl));
  const { service } = part.widgets;
  const { snapShot } = service(createSnapshots);
  const taken = { callID: 'C1', image, wasSending: false, photographer: 'carl' };
  snapShot.set(taken);
  const close = () => snapShot.set(undefined);
  const { shownLast: told } = service(createNotices);
  return { ...part, snapShot, taken, close, ...service(createSnapshotActions), told };
}

test("the whiteboard opens on the sender's photo once that is there, whatever else has come by then", async () => {
  const { publish, update, sent, snapShot } = await lookAtSnapshot();
  const publishing = publish('remote', 'whiteboard');
  expect(sent()).toEqual([['request_publish_snapshot', 'carl', {}]]);
  update(connected(withLive(eve, { files: [{ name: 'photo.jpg' }, { name: 'later.jpg' }] }), carl));
  await publishing;
  expect(sent()).toEqual([
    ['feature', 'me', { open: true, feature: 'whiteboard', data: { image: 'photo.jpg' } }],
  ]);
  expect(snapShot.get()).toBeUndefined();
});

test.each<[string, (part: Awaited<ReturnType<typeof lookAtSnapshot>>) => void, string]>([
  ['has left', ({ update }) => update(connected(eve)), 'SAVED_SNAPSHOT_MEDIUM'],
  [
    'has lost their line',
    ({ update }) => update(connected(eve, { ...carl, isTimedOut: true })),
    'SAVED_SNAPSHOT_MEDIUM',
  ],
  [
    'took no photo',
    ({ deliver }) => deliver('notification', { id: 'SNAPSHOT_PHOTO_MISSING', originId: 'carl' }),
    'SAVED_SNAPSHOT_MEDIUM',
  ],
  ['is too slow for the viewer', ({ takeShownInstead }) => takeShownInstead(), 'SAVED_SNAPSHOT'],
  ['is too slow for who goes on', ({ close }) => close(), 'SAVED_SNAPSHOT_MEDIUM'],
])('the picture that a viewer sees is used at once when its sender %s', async (_, happens, notice) => {
  const part = await lookAtSnapshot();
  const { widgets, publish, update, sent, told } = part;
  vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'seen.jpg' });
  const publishing = publish('remote', 'save');
  happens(part);
  await expect.poll(sent).toContainEqual(['publish_snapshot', 'me', { filename: 'seen.jpg' }]);
  update(connected(withLive(eve, { files: [{ name: 'seen.jpg' }] })));
  await publishing;
  expect(told()).toBe(notice);
});

test('who closes the dialog opens no board later, and the next snapshot gets its own photo', async () => {
  const { publish, update, sent, taken, snapShot, close } = await lookAtSnapshot();
  const first = publish('remote', 'whiteboard');
  close();
  await first;
  snapShot.set({ ...taken });
  const next = publish('remote', 'whiteboard');
  update(connected(withLive(eve, { files: [{ name: 'photo.jpg' }] }), carl));
  await next;
  expect(sent().filter(([name]) => name === 'feature')).toHaveLength(1);
});

test('a viewer asks for the photo again over a new line, and only then', async () => {
  const { publish, sent, server, update } = await lookAtSnapshot();
  void publish('remote', 'save');
  sent();
  update(connected(eve, carl));
  expect(sent()).toEqual([]);
  server.send('disconnect');
  update(connected(eve, carl));
  expect(sent()).toEqual([['request_publish_snapshot', 'carl', {}]]);
});

test('a snapshot that can not be saved is shown again, also after its dialog was closed', async () => {
  const { publish, taken, snapShot, close, told } = await lookAtSnapshot();
  const publishing = publish('remote', 'save');
  close();
  await publishing;
  expect([told(), snapShot.get()]).toEqual(['SNAPSHOT_FAILED', taken]);
});

test('a snapshot whose photo is still on its way at the hang-up is saved as it was seen', async () => {
  const { widgets, publish, close } = await lookAtSnapshot();
  const handOver = vi.spyOn(widgets.shellBridge, 'send');
  void publish('remote', 'save');
  close();
  widgets.service(createConference).hangupConference();
  const picture = { callID: 'C1', data: image.src, isUnderWay: false };
  expect(handOver).toHaveBeenCalledWith('conference:unsaved-snapshot', picture);
});

test('a snapshot that was stored though the answer got lost is saved, and not called failed', async () => {
  const { widgets, publish, told } = await lookAtSnapshot();
  widgets.widgetsStore.dispatch(meSlice.action('USER/RESPONSE_USER', { user: { _id: 'eve' } as UserRecord }));
  const answers: Record<string, unknown> = {
    'GET /api/files/photos': [{ _id: 'p1', metadata: { owner: 'eve', callID: 'C1' } }],
    'GET /api/files/get/:id': new Blob([new Uint8Array(1)]),
  };
  const { call } = widgets.restClient;
  vi.spyOn(widgets.restClient, 'call').mockImplementation((async (name: keyof typeof answers) => {
    if (name in answers) return answers[name];
    throw new Error('lost');
  }) as typeof call);
  await publish('local', 'save');
  expect(told()).toBe('SAVED_SNAPSHOT');
});

test('a snapshot that the server has stored is saved, however long the line then stays away', async () => {
  const { widgets, publish, told } = await lookAtSnapshot();
  vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'seen.jpg' });
  await publish('local', 'save');
  expect(told()).toBe('SAVED_SNAPSHOT');
});

test('a snapshot that waited for the line belongs to its own call, though another one runs by now', async () => {
  const { widgets, publish, sent } = await lookAtSnapshot();
  widgets.widgetsStore.dispatch(meSlice.action('USER/RESPONSE_USER', { user: { _id: 'eve' } as UserRecord }));
  const upload = vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'seen.jpg' });
  widgets.frame.dispatchEvent(new Event('offline'));
  void publish('local', 'save');
  widgets.service(createConference).addConferenceInformation({ callID: 'C2' });
  expect(upload).not.toHaveBeenCalled();
  widgets.frame.dispatchEvent(new Event('online'));
  await expect.poll(() => upload.mock.lastCall?.[1]).toMatchObject({ body: { callID: 'C1' } });
  await upload.mock.results[0]!.value;
  expect(sent()).toEqual([]);
});

test.each([
  ['an invited guest by their number', {}, '123456789'],
  ['a colleague by their address', { token: 'secret' }, 'eve'],
])('the server knows whose snapshot it is: %s', async (_, tokens, id) => {
  const { widgets } = await showPart(null, {}, {}, { serviceID: '123456789', ...tokens });
  const upload = vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'seen.jpg' });
  await widgets.service(createSnapshots).takeConferenceSnapshot({ imageData: image.src });
  expect(upload.mock.lastCall?.[1]).toMatchObject({ body: { id } });
});

test('the others read the name of a guest who saves a snapshot, not their number', async () => {
  const { widgets, sent } = await showPart(null, connected(eve, carl));
  widgets.service(createSnapshots).tellOthers('REMOTE_SAVED_SNAPSHOT');
  expect(sent()).toMatchObject([['notification', 'others', { textParams: { '${0}': 'Eve' } }]]);
});

test("another snapshot's file is not taken for the photo that is still on its way", async () => {
  const { widgets, publish, update, taken, snapShot, close, sent } = await lookAtSnapshot();
  vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'own.jpg' });
  const own = publish('local', 'save');
  close();
  snapShot.set({ ...taken });
  const photo = vi.fn();
  const waiting = publish('remote', 'save').then(photo);
  await expect.poll(sent).toContainEqual(['publish_snapshot', 'me', { filename: 'own.jpg' }]);
  update(connected(withLive(eve, { files: [{ name: 'own.jpg' }] }), carl));
  await own;
  expect(photo).not.toHaveBeenCalled();
  update(connected(withLive(eve, { files: [{ name: 'own.jpg' }, { name: 'photo.jpg' }] }), carl));
  await waiting;
});

test('the sender publishes one photo to each viewer who asks for it', async () => {
  const sender = withLive(eve, { video: { ...eve.live.video, send: true } });
  const { widgets, deliver, sent } = await showPart(null, connected(sender));
  vi.spyOn(widgets.service(createSnapshotService), 'takeFullSnapshot').mockResolvedValue(image);
  vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'photo.jpg' });
  followPhotoRequests(widgets, new AbortController().signal);
  deliver('trigger_snapshot', {});
  for (const originId of ['carl', 'zoe']) {
    deliver('publish_snapshot', { originId });
    // The viewer asks again while the photo is on its way.
    deliver('publish_snapshot', { originId });
    await expect.poll(sent).toEqual([['publish_snapshot', originId, { filename: 'photo.jpg' }]]);
  }

  // Carl's next question is lost with his line: he must not get the photo of another moment.
  deliver('trigger_snapshot', { originId: 'carl' });
  deliver('publish_snapshot', { originId: 'carl' });
  await expect.poll(sent).toHaveLength(1);
  deliver('trigger_snapshot', { originId: 'zoe' });
  deliver('publish_snapshot', { originId: 'carl' });
  await expect.poll(sent).toEqual([['notification', 'carl', { id: 'SNAPSHOT_PHOTO_MISSING' }]]);
  deliver('publish_snapshot', { originId: 'zoe' });
  await expect.poll(sent).toEqual([['publish_snapshot', 'zoe', { filename: 'photo.jpg' }]]);
});

test('each viewer gets the photo of their own moment, or hears at once that the camera took none', async () => {
  const sender = withLive(eve, { video: { ...eve.live.video, send: true } });
  const { widgets, deliver, sent } = await showPart(null, connected(sender));
  const photo = (src: string) => Object.assign(new Image(), { src });
  vi.spyOn(widgets.service(createSnapshotService), 'takeFullSnapshot')
    .mockResolvedValueOnce(photo('data:first'))
    .mockResolvedValueOnce(photo('data:second'))
    .mockRejectedValueOnce(new Error('setPhotoOptions failed'));
  const upload = vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'photo.jpg' });
  followPhotoRequests(widgets, new AbortController().signal);
  for (const originId of ['carl', 'zoe', 'max']) deliver('trigger_snapshot', { originId });
  deliver('publish_snapshot', { originId: 'carl' });
  await expect.poll(sent).toHaveLength(1);
  expect(upload.mock.lastCall?.[1]).toMatchObject({ body: { data: 'data:first' } });
  deliver('publish_snapshot', { originId: 'max' });
  await expect.poll(sent).toEqual([['notification', 'max', { id: 'SNAPSHOT_PHOTO_MISSING' }]]);
});
