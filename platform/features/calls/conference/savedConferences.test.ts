/*
 * Checks what becomes of running calls when a platform starts on data that another one left. The
 * first test copies the folder of a live platform and opens a second platform on the copy; the
 * second writes a record straight into the table and reads it through the saved conferences.
 */
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, test } from 'vitest';

import { openRecords } from '../../../core/records.ts';
import { createPlatform } from '../../../server.ts';
import { request, startPlatform, startSession } from '../../../testing.ts';
import { openSavedConferences } from './savedConferences.ts';

test('a platform that was killed takes its calls up again with their files, and the customer keeps the password', async ({
  onTestFinished,
}) => {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  const { customer, expert, callID, inviteID } = await startSession(platform);
  const sharedFile = `/api/files/sharedFileInCall/${callID}/demo-file`;
  await request(platform, sharedFile, { token: expert.token, body: {} });

  // What a kill leaves is what stands in the folder at that moment.
  const data = `${platform.folder}-killed`;
  await cp(platform.folder, data, { recursive: true });
  onTestFinished(() => rm(data, { recursive: true }));
  // The copy takes along the lock of the platform that still runs. Without `force`, `rm` fails if
  // the file is missing, so this also requires that there is one.
  await rm(`${data}/lock`);
  // A saved call is taken up only while its `aliveAt` is less than `MINUTE` old, so this has to
  // follow soon after the copy.
  const next = await createPlatform({ data, pages: data });
  onTestFinished(() => next.close());
  const path = `/api/callControl-scheduling/invitation/${callID}/${inviteID}`;
  expect((await request(next, path)).data).toMatchObject({
    joinInformation: { numParticipants: 2, hasEnded: false },
  });
  const asCustomer = `${sharedFile}?service_token=${customer.serviceToken}`;
  expect((await request(next, asCustomer)).status).toBe(200);
  const headers = { Cookie: `serviceToken=${customer.serviceToken}` };
  expect((await request(next, '/api/connection', { headers })).data).toMatchObject({
    password: customer.password,
  });
});

test('what an earlier version wrote down in another way is dropped', async ({ onTestFinished }) => {
  const folder = await mkdtemp(join(tmpdir(), 'saved-conferences-'));
  const records = openRecords(folder);
  onTestFinished(async () => {
    records.close();
    await rm(folder, { recursive: true });
  });
  // The time is fresh, so only the absent `shape` can rule this record out. It must be dropped
  // before `content` is deserialized, which would fail on this text.
  const former = { _id: 'call', aliveAt: Date.now(), content: 'old' };
  records.table<typeof former>('runningCalls').save(former);
  const savedConferences = openSavedConferences(records);
  expect([savedConferences.has('call'), savedConferences.all()]).toEqual([false, []]);
});
