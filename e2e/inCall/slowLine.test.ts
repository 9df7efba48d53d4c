import { afterAll, beforeAll, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import { narrowLine } from '../roads/narrowLine.ts';
import { callButton, callDialog, isInConference } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/** A load that only a good line is tested with. */
const LARGE_LOAD = '">SPU",{"data":65536';

test('who calls as their line grows slow gets into the accepted call', async () => {
  const line = await narrowLine(platform);
  const [erik, tara] = await Promise.all([
    arrive(line.end, { as: 'expert' }),
    arrive(platform, { as: 'technician' }),
  ]);
  erik.page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => String(payload).includes(LARGE_LOAD) && line.narrow(100, 400)),
  );
  await erik.visit('/contacts');
  await callButton(erik, 'Tara Technician').click({ timeout: 60_000 });
  await callDialog(tara, 'Erik Expert').getByRole('button', { name: 'Accept' }).click();
  await isInConference(erik, 120_000);
  await Promise.all([erik.hearsTone(60_000), tara.hearsTone(60_000)]);
});

test('who accepts a call as the line breaks hears the other once it is back', async () => {
  const line = mortalLine();
  const [tara, erik] = await Promise.all([
    arrive(platform, { as: 'technician', standIns: [line.standIn] }),
    arrive(platform, { as: 'expert' }),
  ]);
  const isAsked = tara.page.waitForRequest('**/JsSIP-*.js');
  // What the broken line was asked for never comes.
  await tara.page.route('**/JsSIP-*.js', () => {}, { times: 1 });
  await erik.visit('/contacts');
  await callButton(erik, 'Tara Technician').click();
  await callDialog(tara, 'Erik Expert').getByRole('button', { name: 'Accept' }).click();
  await Promise.all([isAsked, isInConference(tara)]);
  line.cut();
  await tara.hearsTone(60_000);
});

test('what was opened on a dead line opens on the next one, and nothing says any more that there is none', async () => {
  const line = await narrowLine(platform);
  const { page } = await arrive(line.end, { as: 'expert' });
  const notice = page.getByText('No connection.');
  // What is fetched ahead comes once the start has all its answers.
  await page.waitForFunction(() =>
    performance.getEntriesByType('resource').some(({ name }) => name.includes('/Conference-')),
  );
  line.enterLift();
  // The page asks for as many files as the browser has connections to a server.
  await page.evaluate(() => {
    for (let file = 1; file <= 6; file++)
      document.head.append(Object.assign(document.createElement('script'), { src: `/assets/${file}.js` }));
  });
  await page.getByRole('button', { name: 'Menu' }).click();
  await notice.waitFor({ timeout: 30_000 });
  line.leaveLift();
  await page.getByRole('button', { name: 'Sign out' }).waitFor({ timeout: 30_000 });
  await notice.waitFor({ state: 'hidden' });
});
