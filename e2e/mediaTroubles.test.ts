import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';

import { type LocalPlatform, startPlatform } from './localPlatform.ts';
import { person, type Person } from './person.ts';
import { hangUpButton, startCall } from './roads.ts';

const PATIENTLY = { timeout: 45_000 };
const GOOD_LINE = 100_000_000;

let platform: LocalPlatform;
let customer: Person;
let expert: Person;
/** What both said to the servers, and heard from them, since the test began. */
let said: string[] = [];
let heard: string[] = [];

const starting = (messages: string[], start: string) => messages.filter((text) => text.startsWith(start));
const isOn = ({ widgets }: Person, name: 'Mute' | 'Video') =>
  widgets.getByRole('button', { name, exact: true }).getAttribute('aria-pressed');
const bothAreTold = (text: string) =>
  Promise.all([customer, expert].map(({ widgets }) => widgets.getByText(text).waitFor()));

// One call goes through all of it: the customer shows and talks, the expert has switched the microphone off.
beforeAll(async () => {
  platform = await startPlatform();
  await platform.order({ renewals: 'accept' });
  [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  for (const { page } of [customer, expert]) {
    page.on('websocket', (socket) => {
      socket.on('framesent', ({ payload }) => said.push(String(payload)));
      socket.on('framereceived', ({ payload }) => heard.push(String(payload)));
    });
  }
  await expert.limitLine(GOOD_LINE);
  await startCall(customer, expert);
  await expert.widgets.getByRole('button', { name: 'Mute', exact: true }).click();
  await expert.widgets.getByRole('button', { name: 'Mute', exact: true, pressed: false }).waitFor();
});
afterEach(() => {
  said = [];
  heard = [];
});
afterAll(async () => {
  await Promise.all([customer.leave(), expert.leave()]);
  await platform.close();
});

async function allIsAsItWas() {
  await Promise.all([expert.seesMovingPicture(), expert.hearsTone()]);
  const switches = [isOn(customer, 'Mute'), isOn(customer, 'Video'), isOn(expert, 'Mute')];
  expect(await Promise.all(switches)).toEqual(['true', 'true', 'false']);
  expect(said.filter((text) => text.includes('"error":true'))).toEqual([]);
}

test('a call passes the challenge and the session timer of the media server', async () => {
  expect(starting(heard, 'SIP/2.0 407')).not.toEqual([]);
  expect(starting(heard, 'SIP/2.0 422')).toEqual([]);
  await allIsAsItWas();
});

test('a weak line of the watcher slows the sender down, for as long as it is weak', async () => {
  await expert.limitLine(200_000);
  await expect.poll(customer.videoRate, PATIENTLY).toBeLessThan(130_000);
  await expert.seesMovingPicture();
  await expert.limitLine(GOOD_LINE);
  await expect.poll(customer.videoRate, PATIENTLY).toBeGreaterThan(200_000);
});

test('an overloaded registrar does not disturb the call', async () => {
  await platform.order({ renewals: 'overload' });
  // Each of the four sessions is refused, and tries again.
  await expect.poll(() => starting(heard, 'SIP/2.0 503').length, PATIENTLY).toBeGreaterThanOrEqual(8);
  await platform.order({ renewals: 'accept' });
  await expect.poll(() => starting(heard, 'SIP/2.0 200').length, PATIENTLY).toBeGreaterThanOrEqual(4);
  await allIsAsItWas();
  expect([...starting(said, 'BYE'), ...starting(said, 'INVITE')]).toEqual([]);
});

test.each([
  ['the media path was lost', { media: 'cut' }, { media: 'restore' }],
  ['the media server stood still', { media: 'pause' }, { media: 'restore' }],
  ['a registration was refused', { renewals: 'refuse' }, { renewals: 'accept' }],
] as const)('microphone and camera are as they were after %s', async (_, trouble, remedy) => {
  await platform.order(trouble);
  await bothAreTold('The audio connection was interrupted.');
  await platform.order(remedy);
  await bothAreTold('The audio connection has been restored.');
  await allIsAsItWas();
});

test('who has hung up says no more about the sessions', async () => {
  await hangUpButton(customer).click();
  await customer.page.waitForURL(`${platform.address}/`);
  await expert.widgets.getByText('You are the only participant in this conference.').waitFor();
  expect(said.filter((text) => text.includes('"callID":""'))).toEqual([]);
});
