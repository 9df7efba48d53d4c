import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { firstTouch } from '../roads/firstTouch.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import {
  callButton,
  callDialog,
  hangUpButton,
  isInConference,
  open,
  signIn,
  startCall,
  switchMicrophone,
} from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

describe('a customer and an expert', () => {
  let customer: Person;
  let expert: Person;
  let link: string;

  beforeEach(async () => {
    [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
    link = await startCall(customer, expert);
    await expert.widgets.getByRole('button', { name: 'Video', exact: true, disabled: false }).waitFor();
  });
  afterEach(() => Promise.all([customer.leave(), expert.leave()]));

  test('see when the other switches microphone and camera, and the one who hangs up leaves at once', async () => {
    await switchMicrophone(customer, false);
    expect(await customer.sendsSound()).toBe(false);
    await switchMicrophone(customer, true);
    await expert.hearsTone();

    const camera = customer.widgets.getByRole('button', { name: 'Video', exact: true });
    await camera.click();
    await expert.widgets.getByText('Currently there is no active video transmission.').waitFor();
    // The bar grows with the picture, and moves "Hang up" under a press that was meant for its neighbour.
    const touchedHangUp = firstTouch(
      expert.page.frame('rc-frame')!,
      '.position-bottom-center:has([aria-label="Snapshot"]) .hang-up',
    );
    await camera.click();
    expect(await touchedHangUp).toEqual([]);
    await expert.seesMovingPicture();

    // After "Hang up" a second tap must not press the bar that appears there. After a reload it works at once.
    const touchedBar = () => firstTouch(customer.page, '#shell-bottom-navigation button');
    const touched = touchedBar();
    await hangUpButton(customer).click();
    expect(await touched).toEqual([]);
    await customer.page.waitForURL(`${platform.address}/`);
    await expert.widgets.getByText('You are the only participant in this conference.').waitFor();
    expect(await customer.mediaSoFar()).toMatchObject({ frames: 0, energy: 0 });
    await customer.page.reload({ waitUntil: 'commit' });
    expect(await touchedBar()).toHaveLength(2);
  });

  test('have sound and picture again after the media server was away, without a click', async () => {
    await platform.order({ media: 'stop' });
    await expert.widgets.getByText('The audio connection was interrupted.').waitFor();
    await platform.order({ media: 'start' });
    await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), customer.hearsTone()]);
  });

  test('keep their call when they are cut off for a while', async () => {
    const number = await customer.page.evaluate(() => localStorage.getItem('ngStorage-serviceId'));
    await platform.order({ network: 'cut' });
    await expert.page.getByText('No connection').first().waitFor();
    for (let attempt = 0; attempt < 4; attempt += 1) await expert.page.waitForEvent('websocket');
    await platform.order({ network: 'restore' });
    await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), customer.hearsTone()]);
    expect(await customer.page.evaluate(() => localStorage.getItem('ngStorage-serviceId'))).toBe(number);
    await isInConference(expert);
  });

  test('keep their call when the platform is killed and starts anew', async () => {
    await platform.kill();
    await platform.restart();
    await expert.page.waitForEvent('websocket');
    await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), customer.hearsTone()]);
    await isInConference(expert);
  });

  test('hang up with the server gone', async () => {
    // What the browser keeps only by chance may be gone, too.
    await expert.page.requestGC();
    await platform.kill();
    await hangUpButton(expert).click();
    await expert.page.waitForURL(`${platform.address}/`, { timeout: 5_000 });
    const logo = expert.page.locator('.logo img').first();
    await expect
      .poll(() => logo.evaluate((image: HTMLImageElement) => image.naturalWidth))
      .toBeGreaterThan(0);
    await platform.restart();
    // The other one is still in the call, as after a lost line. A question whether to wait may cover the button.
    const leaveButton = customer.widgets.getByRole('button', { name: /^(Hang up|End Call)$/ });
    await vi.waitFor(() => leaveButton.click({ timeout: 2000 }), { timeout: 30_000 });
    await customer.page.waitForURL(`${platform.address}/`);
    await expert.page.getByText('Provide Service').first().waitFor();
  });

  test('let a guest in who opened the link', async () => {
    const guest = await person(platform.address, { width: 360, height: 740 });
    await open(guest, link);
    await guest.widgets.getByRole('textbox').fill('Robin');
    // A member who points at the picture just then must not let anybody in by that press.
    const touched = firstTouch(expert.page.frame('rc-frame')!, '.conference-waiting button');
    await guest.widgets.getByRole('button', { name: 'Agree' }).click();
    expect(await touched).toEqual([]);
    await expert.widgets.getByText('Robin').waitFor();
    await expert.widgets.getByRole('button', { name: 'Accept' }).click();
    await isInConference(guest);
    await Promise.all([guest.seesMovingPicture(), guest.hearsTone()]);
    await guest.leave();
    await expert.widgets.getByText('Robin left the call.').waitFor();
  });

  test('are joined at once by a colleague with the link, and told when that one reloads the page and is back', async () => {
    const colleague = await person(platform.address);
    await open(colleague);
    await signIn(colleague, 'technician@example.com');
    await colleague.page.waitForURL(`${platform.address}/`);
    await colleague.page.goto(link);
    await colleague.widgets.getByRole('button', { name: 'Agree' }).click();
    await isInConference(colleague);
    await colleague.hearsTone();

    await colleague.page.reload();
    await expert.widgets.getByText('left the call.').waitFor();
    await isInConference(colleague);
    await colleague.leave();
  });
});

test('a tab that stays open all day keeps no page of the calls that it has had', async () => {
  const [tara, erik] = await Promise.all([
    arrive(platform, { as: 'technician' }),
    arrive(platform, { as: 'expert' }),
  ]);
  const call = async () => {
    await tara.page.getByRole('button', { name: 'Contacts', exact: true }).click();
    await callButton(tara, 'Erik Expert').click();
    await callDialog(erik, 'Tara Technician').getByRole('button', { name: 'Accept' }).click();
    await Promise.all([isInConference(tara), isInConference(erik)]);
    for (const member of [tara, erik]) await hangUpButton(member).click();
    await Promise.all([tara, erik].map(({ page }) => page.waitForURL(`${platform.address}/`)));
  };
  const countDocuments = async ({ page }: Person) => {
    await page.requestGC();
    const tools = await page.context().newCDPSession(page);
    const { documents } = await tools.send('Memory.getDOMCounters');
    await tools.detach();
    return documents;
  };
  const inMemory = () => Promise.all([tara, erik].map(countDocuments));

  await call();
  const afterOne = await inMemory();
  await call();
  await call();
  await expect.poll(inMemory, { timeout: 5_000 }).toEqual(afterOne);
});
