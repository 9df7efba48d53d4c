import { cp, mkdtemp, rm } from 'node:fs/promises';

import { expect, test } from 'vitest';

import { openRecords, type Records } from '../../../core/records.ts';
import { createPlatform } from '../../../server.ts';
import { request, startPlatform, startSession } from '../../../testing.ts';

test('a platform that was killed takes its calls up again with their files, and the customer keeps the password', async ({
  onTestFinished,
}) => {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  const { customer, expert, callID, inviteID } = await startSession(platform);
  const sharedFile = `/api/files/sharedFileInCall/${callID}/demo-file`;
  await request(platform, sharedFile, { token: expert.token, body: {} });

  // What a kill leaves is what stands in the folder at that moment.
  async function startKilled(prepare?: (records: Records) => void) {
    const data = await mkdtemp(`${platform.folder}-killed`);
    onTestFinished(() => rm(data, { recursive: true }));
    await cp(platform.folder, data, { recursive: true });
    await rm(`${data}/lock`);
    if (prepare) {
      const records = openRecords(data);
      prepare(records);
      records.close();
    }
    const next = await createPlatform({ data, pages: data });
    onTestFinished(() => next.close());
    return next;
  }
  const path = `/api/callControl-scheduling/invitation/${callID}/${inviteID}`;
  const next = await startKilled();
  expect((await request(next, path)).data).toMatchObject({
    joinInformation: { numParticipants: 2, hasEnded: false },
  });
  const asCustomer = `${sharedFile}?service_token=${customer.serviceToken}`;
  expect((await request(next, asCustomer)).status).toBe(200);
  const headers = { Cookie: `serviceToken=${customer.serviceToken}` };
  expect((await request(next, '/api/connection', { headers })).data).toMatchObject({
    password: customer.password,
  });

  // An earlier version wrote them down in another way.
  const upgraded = await startKilled((records) =>
    records.table<{ _id: string; shape?: number }>('runningCalls').change(callID, { shape: undefined }),
  );
  expect((await request(upgraded, path)).data).toMatchObject({ joinInformation: { hasEnded: true } });
});
