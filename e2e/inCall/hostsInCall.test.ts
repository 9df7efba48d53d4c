import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';

import { openRecords } from '../../platform/core/records.ts';
import { enableForDemoTeams } from '../../platform/features/account/demo.ts';
import type { Shell } from '../../src/shell/core/shell.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';
import { openFromMenu, sentCamera } from '../roads/settingsRoads.ts';

const SOON = { timeout: 20_000 };

let platform: LocalPlatform;
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.close());

async function call(ofExpert: Parameters<typeof person>[1]) {
  const [customer, expert] = await Promise.all([
    person(platform.address),
    person(platform.address, ofExpert),
  ]);
  onTestFinished(async () => void (await Promise.all([customer.leave(), expert.leave()])));
  await startCall(customer, expert);
  return { customer, expert };
}

const button = ({ page }: Person, name: string) => page.getByRole('button', { name, exact: true });

test('on a phone the expert leaves the sound of the call, dials in, and comes back', async () => {
  const records = openRecords(platform.data);
  enableForDemoTeams(records, 'CALL_IN');
  records.close();
  const { customer, expert } = await call({ host: 'android', width: 360, height: 740 });

  const dialog = await openFromMenu(expert, 'Audio options');
  await dialog.getByText('You are connected.').waitFor();
  await inspect(expert.page, 'the audio options');
  await button(expert, 'Disconnect').click();
  await dialog.getByText('You are not connected.').waitFor();
  await expect.poll(expert.sendsSound, SOON).toBe(false);

  await dialog.getByRole('tab', { name: 'Telephone' }).click();
  await dialog.getByText(/Enter the PIN \d+ when/).waitFor();
  await inspect(expert.page, 'dialling in');
  await button(expert, 'Call').click();
  expect(await expert.page.evaluate(() => window.standIns.dialled)).toEqual(['+493023125000']);

  await dialog.getByRole('tab', { name: 'Internet' }).click();
  await button(expert, 'Connect').click();
  await dialog.getByText('You are connected.').waitFor();
  await Promise.all([expert.hearsTone(), customer.hearsTone()]);
}, 180_000);

test('glasses take another quality from the expert, and are seen and heard again', async () => {
  const [worker, expert] = await Promise.all([
    person(platform.address, { width: 640, height: 360, model: 'M400' }),
    person(platform.address),
  ]);
  onTestFinished(async () => void (await Promise.all([worker.leave(), expert.leave()])));
  await startCall(worker, expert);

  const remote = await openFromMenu(expert, 'Remote settings');
  await expect.poll(() => remote.getByLabel('Connection quality').inputValue(), SOON).not.toBe('');
  await remote.getByLabel('Connection quality').selectOption('EDGE');
  await remote.getByRole('button', { name: 'Apply' }).click();
  await expect.poll(() => sentCamera(worker), SOON).toMatchObject({ frameRate: 5 });
  await Promise.all([expert.seesMovingPicture(), expert.hearsTone()]);
}, 180_000);

interface Drawn {
  child?: Drawn;
  memoizedProps?: { shell?: Shell };
  stateNode: { current: Drawn };
}

/** Runs in the page and plays a tool of the shell that asks for a screen: no menu entry does. */
function shareScreen() {
  const fields = Object.entries(document.querySelector('.app')!);
  const root: Drawn = fields.find(([name]) => name.startsWith('__reactContainer'))![1];
  void root.stateNode.current.child!.memoizedProps!.shell!.callControl.shareScreen().catch(() => {});
}

test('the desktop program shares the chosen window, until its own small window stops it', async () => {
  const { customer, expert } = await call({ host: 'desktop' });
  const told = () =>
    expert.page.evaluate(() =>
      window.standIns.toMainProcess.filter(({ name }) => name.startsWith('screenshare')),
    );

  await expert.page.evaluate(shareScreen);
  await button(expert, 'Wiring diagram of the press in hall 3').click();
  await inspect(expert.page, 'the screens and windows');
  await button(expert, 'Share').click();
  await customer.seesMovingPicture();
  const sharingTranslation = 'You are sharing "Wiring diagram of the press in hall 3"';
  await expect
    .poll(told, SOON)
    .toMatchObject([{ name: 'screenshare:show', content: { sharingTranslation } }]);

  // No window can be opened again without asking: it has to outlast a lost line.
  await platform.order({ network: 'cut' });
  await expert.widgets.getByText(/audio connection/).waitFor();
  await platform.order({ network: 'restore' });
  await customer.seesMovingPicture(60_000);
  expect(await told()).toHaveLength(1);

  await expert.page.evaluate(() => window.standIns.fromMainProcess('screenshare:stop'));
  await customer.widgets.getByRole('button', { name: 'Claim video' }).waitFor();
  await expect.poll(told, SOON).toMatchObject([{}, { name: 'screenshare:hide', content: { stop: false } }]);
  expect(await sentCamera(expert)).toEqual({});
}, 180_000);
