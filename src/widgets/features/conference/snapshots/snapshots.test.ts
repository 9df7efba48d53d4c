// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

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

test("the whiteboard opens on the sender's photo once that is there", async () => {
  const { publish, update, sent, snapShot } = await lookAtSnapshot();
  const publishing = publish('remote', 'whiteboard');
  expect(sent()).toEqual([['request_publish_snapshot', 'carl', {}]]);
  update(connected(withLive(eve, { files: [{ name: 'photo.jpg' }] }), carl));
  await publishing;
  expect(sent()).toEqual([
    ['feature', 'me', { open: true, feature: 'whiteboard', data: { image: 'photo.jpg' } }],
  ]);
  expect(snapShot.get()).toBeUndefined();
});

test.each([
  ['does not answer', [eve, carl], 150_000],
  ['is gone', [eve], 0],
])('a viewer whose sender %s is told so, and keeps the picture', async (_, members, time) => {
  const { publish, update, snapShot, told } = await lookAtSnapshot();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  update(connected(...members));
  void publish('remote', 'save');
  await vi.advanceTimersByTimeAsync(time);
  expect([told(), snapShot.get()?.image]).toEqual(['SNAPSHOT_PHOTO_MISSING', image]);
});

test('a viewer asks for the photo again while it stays away', async () => {
  const { publish, sent } = await lookAtSnapshot();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  void publish('remote', 'save');
  sent();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(sent()).toEqual([['request_publish_snapshot', 'carl', {}]]);
});

test.each([
  ['is saved as it was seen', true, 'SAVED_SNAPSHOT_MEDIUM'],
  ['is shown again when that fails too', false, 'SNAPSHOT_FAILED'],
])('a snapshot whose photo stays away after its dialog was closed %s', async (_, canUpload, notice) => {
  const { widgets, publish, update, taken, snapShot, close, told, sent } = await lookAtSnapshot();
  if (canUpload) vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'seen.jpg' });
  const publishing = publish('remote', 'save');
  close();
  update(connected(eve));
  if (canUpload) {
    await expect.poll(sent).toContainEqual(['publish_snapshot', 'me', { filename: 'seen.jpg' }]);
    update(connected(withLive(eve, { files: [{ name: 'seen.jpg' }] })));
  }
  await publishing;
  expect([told(), snapShot.get()]).toEqual([notice, canUpload ? undefined : taken]);
});

test('a snapshot whose photo is still on its way at the hang-up is saved as it was seen', async () => {
  const { widgets, publish, close } = await lookAtSnapshot();
  const upload = vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'seen.jpg' });
  void publish('remote', 'save');
  close();
  widgets.service(createConference).hangupConference();
  const body = expect.objectContaining({ callID: 'C1', data: image.src });
  expect(upload).toHaveBeenCalledWith('POST /api/snapshots', expect.objectContaining({ body }));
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

test("another snapshot's file is not taken for the photo that is still on its way", async () => {
  const { widgets, publish, update, taken, snapShot, close, sent } = await lookAtSnapshot();
  vi.spyOn(widgets.restClient, 'call').mockResolvedValue({ filename: 'own.jpg' });
  const photo = vi.fn();
  const waiting = publish('remote', 'save').then(photo);
  close();
  snapShot.set({ ...taken });
  const own = publish('local', 'save');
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
    // They ask again while it is on its way.
    deliver('publish_snapshot', { originId });
    await expect.poll(sent).toEqual([['publish_snapshot', originId, { filename: 'photo.jpg' }]]);
  }

  // Carl's next question is lost with his line: he must not get the photo of another moment.
  deliver('trigger_snapshot', { originId: 'carl' });
  deliver('publish_snapshot', { originId: 'carl' });
  await expect.poll(sent).toHaveLength(1);
  deliver('trigger_snapshot', { originId: 'zoe' });
  for (const originId of ['carl', 'zoe']) deliver('publish_snapshot', { originId });
  await expect.poll(sent).toEqual([['publish_snapshot', 'zoe', { filename: 'photo.jpg' }]]);
});
