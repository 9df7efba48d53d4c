/*
 * Tests announcements from the outside, through HTTP requests and the events that open pages hear.
 * Both tests share one platform, so what the first one leaves behind is still there in the second.
 * They therefore look for their own titles instead of comparing whole lists.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import type { AnnouncementForm } from '../../../src/protocol/announcements.ts';
import { connectClient, request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 20_000 });

let platform: TestPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

test('announcements reach those whom they concern, and only administrators write them', async () => {
  const admin = await signIn(platform, 'admin');
  const guest = await connectClient(platform);
  const path = '/api/announcements';
  // Without a token the question is asked as a guest.
  const titles = async (token = '') =>
    (await restOf(platform, token)('GET /api/announcements/active')).map(({ title }) => title);

  const form: AnnouncementForm = {
    title: 'For experts',
    text: 'Hello',
    inCall: true,
    activate: true,
    allRoles: false,
    roles: ['expert'],
  };
  // The same form that an administrator may save is refused for an expert, so the 403 comes from
  // the role alone.
  expect(
    (await request(platform, path, { body: form, token: await signIn(platform, 'expert') })).status,
  ).toBe(403);
  const saved = await restOf(platform, admin)('POST /api/announcements', { body: form });
  // The event reaches guests too, even though this announcement isn't for them. It carries no
  // content: pages ask for the list again.
  await guest.next('announcement:update');
  expect(await titles(await signIn(platform, 'expert'))).toContain('For experts');
  expect(await titles()).not.toContain('For experts');

  // Spreading `saved` keeps its `_id`, so this changes the stored announcement instead of adding
  // another.
  const opened = { ...saved, title: 'For everybody', allRoles: true, roles: [] };
  await request(platform, path, { body: opened, token: admin });
  expect(await titles()).toContain('For everybody');

  // An end that has just been reached, together with `delete`, makes the next listing remove the
  // record.
  const ended = { ...opened, end: new Date().toISOString(), delete: true };
  await request(platform, path, { body: ended, token: admin });
  expect((await request(platform, `${path}/`, { token: admin })).data).not.toContainEqual(
    expect.objectContaining({ _id: saved._id }),
  );
});

test('open pages are told when a planned announcement begins, and when it ends', async () => {
  const admin = await signIn(platform, 'admin');
  const page = await connectClient(platform);
  const titles = async () =>
    (await restOf(platform)('GET /api/announcements/active')).map(({ title }) => title);
  const inMs = (time: number) => new Date(Date.now() + time).toISOString();
  const form = { title: 'Soon', text: 'Hello', allRoles: true, start: inMs(700), end: inMs(1400) };
  await request(platform, '/api/announcements', { body: form, token: admin });
  // Three events are expected: one for saving, when nothing is active yet, one at the start after
  // 700 ms and one at the end after 1400 ms.
  for (const expected of [[], ['Soon'], []]) {
    await page.next('announcement:update');
    expect((await titles()).filter((title) => title === 'Soon')).toEqual(expected);
  }
});
