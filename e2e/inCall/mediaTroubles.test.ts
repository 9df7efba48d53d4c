import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';

import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { hangUpButton, startCall, switchMicrophone } from '../roads/roads.ts';

const PATIENTLY = { timeout: 45_000 };
const GOOD_LINE = 100_000_000;
const INTERRUPTED = 'The audio connection was interrupted.';
const RESTORED = 'The audio connection has been restored.';

let platform: LocalPlatform;
let customer: Person;
let expert: Person;
/** What both said to the servers, heard from them and were shown as a notice, since the test began. */
let said: string[] = [];
let heard: string[] = [];
let shown: { to: Person; text: string }[] = [];

const starting = (messages: string[], start: string) => messages.filter((text) => text.startsWith(start));
const button = ({ widgets }: Person, name: 'Mute' | 'Video') =>
  widgets.getByRole('button', { name, exact: true });
const isPressed = (who: Person, name: 'Mute' | 'Video') => button(who, name).getAttribute('aria-pressed');
const lastWordOnSound = (who: Person) =>
  shown.findLast(({ to, text }) => to === who && text.includes('audio connection'))?.text ?? '';

async function bothAreTold(notice: string) {
  const isTold = (who: Person) => expect.poll(() => lastWordOnSound(who), PATIENTLY).toContain(notice);
  await Promise.all([customer, expert].map(isTold));
}

/** A notice may be gone again before a slow machine looks. */
async function noteNotices(who: Person) {
  await who.page.exposeFunction('note', (text: string) => shown.push({ to: who, text }));
  await who.widgets.locator('.conference-notices output').evaluate((area) => {
    const note = Reflect.get(window, 'note');
    new MutationObserver(() => note(area.textContent)).observe(area, { childList: true });
  });
}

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
  await switchMicrophone(expert, false);
  await Promise.all([customer, expert].map(noteNotices));
});
// A test that fails leaves no trouble to the next.
afterEach(async () => {
  await platform.order({ media: 'restore' });
  await platform.order({ renewals: 'accept' });
  await platform.order({ network: 'restore' });
  await expert.limitLine(GOOD_LINE);
  said = [];
  heard = [];
  shown = [];
});
afterAll(async () => {
  await Promise.all([customer.leave(), expert.leave()]);
  await platform.close();
});

async function allIsAsItWas() {
  await Promise.all([expert.seesMovingPicture(), expert.hearsTone()]);
  const switches = [isPressed(customer, 'Mute'), isPressed(customer, 'Video'), isPressed(expert, 'Mute')];
  expect(await Promise.all(switches)).toEqual(['false', 'true', 'true']);
  expect(await expert.sendsSound()).toBe(false);
  expect(shown.map(({ text }) => text).filter((text) => text.includes('An error occurred'))).toEqual([]);
}

test('a call passes the challenge and the session timer of the media server', async () => {
  expect(starting(heard, 'SIP/2.0 407')).not.toEqual([]);
  expect(starting(heard, 'SIP/2.0 422')).toEqual([]);
  expect(starting(said, 'INVITE')[0]).toContain('Session-Expires: 1800;refresher=uac');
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
  await bothAreTold(INTERRUPTED);
  await platform.order(remedy);
  await bothAreTold(RESTORED);
  await allIsAsItWas();
});

test('a microphone that is switched off without a network stays off, and the media server keeps no lost call', async () => {
  await switchMicrophone(expert, true);
  await customer.hearsTone();
  await platform.order({ network: 'cut' });
  await bothAreTold(INTERRUPTED);
  await button(expert, 'Mute').click();
  await platform.order({ network: 'restore' });
  await bothAreTold(RESTORED);
  await allIsAsItWas();
  // It has confirmed the end of all four.
  expect(heard.filter((text) => /^SIP\/2\.0 200 .*^CSeq: \d+ BYE/ms.test(text))).toHaveLength(4);
});

test('who has hung up says no more about the sessions', async () => {
  await hangUpButton(customer).click();
  await customer.page.waitForURL(`${platform.address}/`);
  await expert.widgets.getByText('You are the only participant in this conference.').waitFor();
  expect(said.filter((text) => text.includes('"callID":""'))).toEqual([]);
});
