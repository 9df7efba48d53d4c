import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { startSession } from '../../platform/testing.ts';
import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import type { Person } from '../roads/person.ts';
import { enterServiceNumber, isInConference, readServiceNumber, signIn } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/** A running call of two who need no browser. */
async function runningCall() {
  const call = await startSession(platform);
  onTestFinished(() => {
    for (const member of [call.customer, call.expert]) member.act(call.callID, 'hang_up');
    for (const member of [call.customer, call.expert]) member.socket.disconnect();
  });
  return { ...call, link: `/join/${call.callID}/${call.inviteID}` };
}

const button = ({ widgets }: Person, name: string | RegExp) => widgets.getByRole('button', { name });
const frameOf = ({ page }: Person) => page.frame('rc-frame')!;

test('notes and invitations travel with the session, also those that were never confirmed', async () => {
  const [customer, expert] = await Promise.all([
    arrive(platform),
    arrive(platform, { width: 360, height: 740 }),
  ]);
  await signIn(expert);
  await expert.page.getByText('Provide Service').first().waitFor();
  const number = await readServiceNumber(customer);
  await enterServiceNumber(expert, number);

  await button(expert, 'Call Information').click();
  await button(expert, 'Title').click();
  await expert.widgets.getByRole('textbox', { name: 'Title' }).fill('Pump <b>4</b> leaks');
  await expert.page.keyboard.press('Enter');
  await button(expert, 'Tags').click();
  await expert.widgets.getByRole('combobox').fill('hydraulics');
  await inspect(frameOf(expert), 'call information');

  await button(expert, 'Add Participants').click();
  const invitations = expert.widgets.getByRole('combobox', { name: 'Contact Name' });
  await invitations.fill('Tara');
  await expert.widgets.getByRole('option', { name: 'Invite contact Tara Technician' }).waitFor();
  // The one result of the search before is not what this text means.
  await invitations.fill('+49 171 123-4567');
  await invitations.press('Enter');
  await button(expert, '+491711234567').waitFor();
  await invitations.fill('nobody 1');
  await invitations.press('Enter');
  await expert.widgets.getByText('The input is incorrect.').waitFor();
  // A slip is mended, not typed anew.
  expect(await invitations.inputValue()).toBe('nobody 1');
  await button(expert, /^Create service session$/).dispatchEvent('click');
  await expert.widgets.getByText('The input is incorrect.').waitFor();
  await invitations.fill('jane@example.org');
  await inspect(frameOf(expert), 'invitations');
  await button(expert, /^Create service session$/).click();
  await Promise.all([isInConference(customer), isInConference(expert)]);

  expect(await platform.mailTo('+491711234567')).toContain('/join/');
  const mail = await platform.mailTo('jane@example.org');
  const guest = await arrive(platform, { at: new URL(/http\S+/.exec(mail)![0]).pathname });
  await guest.widgets.getByRole('heading', { name: 'Pump <b>4</b> leaks' }).waitFor();

  await button(expert, 'Hang up').click();
  await expert.page.goto('/provide-service');
  await button(expert, 'Add Participants').click();
  await expert.widgets.getByRole('option', { name: 'Invite jane@example.org via e-mail' }).waitFor();
});

test('the lobby shows the chosen camera, and lets go of it however fast its dialog closes', async () => {
  const guest = await arrive(platform, {
    at: (await runningCall()).link,
    cameras: 3,
    width: 360,
    height: 740,
  });
  const join = await button(guest, 'Agree').boundingBox();
  expect(join!.y + join!.height).toBeLessThan(740);
  const tracks = await frameOf(guest).evaluateHandle(() => {
    const opened: MediaStreamTrack[] = [];
    const { mediaDevices } = navigator;
    const capture = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await capture(constraints);
      opened.push(...stream.getTracks());
      return stream;
    };
    return opened;
  });
  const lights = () =>
    tracks.evaluate((all) => all.map(({ label, readyState }) => (readyState === 'live' ? label : 'off')));
  const camera = guest.widgets.getByRole('combobox', { name: 'Camera' });

  await button(guest, 'Device settings').click();
  await camera.selectOption('fake_device_1');
  await camera.selectOption('fake_device_2');
  await expect
    .poll(async () => (await lights()).toSorted(), { timeout: 20_000 })
    .toEqual(['fake_device_2', 'off', 'off']);
  await inspect(frameOf(guest), 'device dialog');
  await button(guest, 'Save').click();

  await button(guest, 'Device settings').click();
  expect(await camera.locator(':checked').textContent()).toBe('fake_device_2');
  await guest.page.keyboard.press('Escape');
  await expect.poll(lights, { timeout: 20_000 }).toEqual(['off', 'off', 'off', 'off']);
});

test.each([
  ['android', { lists: 3, previews: 1 }],
  ['ios', { lists: 1, previews: 0 }],
] as const)('on %s a guest chooses the camera by its side, and is let in', async (host, shown) => {
  const { link, expert, callID } = await runningCall();
  const guest = await arrive(platform, { host, width: 360, height: 740 });
  await guest.visit(link);
  const dialog = guest.widgets.getByRole('dialog');
  const camera = dialog.getByRole('combobox', { name: 'Camera' });
  await button(guest, 'Device settings').click();
  await camera.selectOption('front');
  const count = async () => ({
    lists: await dialog.getByRole('combobox').count(),
    previews: await dialog.locator('video:visible').count(),
  });
  await expect.poll(count, { timeout: 20_000 }).toEqual(shown);
  await button(guest, 'Save').click();

  await button(guest, 'Device settings').click();
  expect(await camera.inputValue()).toBe('front');
  await button(guest, 'Close').click();
  await button(guest, 'Agree').click();
  const waiting = await expert.until(() => expert.state()?.waitingArea.participants[0]);
  expert.act(callID, 'join_response', { isAllowedToJoin: true }, waiting.id);
  await isInConference(guest);
});

test('who is let into a recorded call enters only after agreeing', async () => {
  const { link, expert, callID } = await runningCall();
  const guest = await arrive(platform, { at: link });
  await button(guest, 'Agree').click();
  const waiting = await expert.until(() => expert.state()?.waitingArea.participants[0]);
  expert.act(callID, 'request_recording', {}, 'all');
  const question = guest.widgets.getByRole('dialog', { name: 'Confirm recording' });
  await question.waitFor();
  expert.act(callID, 'join_response', { isAllowedToJoin: true }, waiting.id);
  await expert.until(() => expert.state()?.waitingArea.participants.length === 0);
  await inspect(frameOf(guest), 'recording question');
  expect(guest.page.url()).toContain(callID);
  await question.getByRole('button', { name: 'agree' }).click();
  await isInConference(guest);
});

test('glasses go back after a denial, and stop waiting when the call ends', async () => {
  const { link, expert, customer, callID } = await runningCall();
  const glasses = await arrive(platform, { model: 'M400', width: 640, height: 360 });
  const waiting = () => expert.until(() => expert.state()?.waitingArea.participants[0]);
  const ask = async () => {
    await glasses.page.goto(link);
    // The first focus is on the button.
    await button(glasses, 'Agree').and(glasses.widgets.locator(':focus')).press('Enter');
  };
  await ask();
  expert.act(callID, 'join_response', { isAllowedToJoin: false }, (await waiting()).id);
  await glasses.widgets.getByRole('heading', { name: 'Join request denied' }).waitFor();
  await glasses.page.waitForURL(`${platform.address}/`);

  await ask();
  await waiting();
  const cancel = button(glasses, 'Cancel');
  await expect
    .poll(async () => {
      await glasses.page.keyboard.press('ArrowRight');
      return cancel.evaluate((element) => element === element.ownerDocument.activeElement);
    })
    .toBe(true);
  for (const member of [customer, expert]) member.act(callID, 'hang_up');
  await glasses.widgets.getByRole('heading', { name: 'The conference is no longer available.' }).waitFor();
});
