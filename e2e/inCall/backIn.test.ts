import { afterAll, beforeAll, expect, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import type { Person } from '../roads/person.ts';
import {
  callButton,
  connect,
  enterServiceNumber,
  hangUpButton,
  isInConference,
  readServiceNumber,
  ringAndAccept,
} from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const PHONE = { width: 360, height: 740 };
const ERIK = 'Erik Expert';
const TARA = 'Tara Technician';

const isAlone = ({ widgets }: Person) =>
  widgets.getByText('You are the only participant in this conference.').first().waitFor();

async function hangUp(somebody: Person) {
  await hangUpButton(somebody).click();
  await somebody.page.getByText('You have left the call.').waitFor();
}
const reload = async ({ page }: Person) => void (await page.reload());

test('an expert gets back to their customer by the same number, after a hang-up and after a reload', async () => {
  const [customer, expert] = await Promise.all([
    arrive(platform, PHONE),
    arrive(platform, { as: 'expert' }),
  ]);
  const access = await readServiceNumber(customer);
  await enterServiceNumber(expert, access);
  const link = await connect(expert);
  await Promise.all([isInConference(customer), isInConference(expert)]);
  for (const goAway of [hangUp, reload]) {
    await goAway(expert);
    await isAlone(customer);
    await enterServiceNumber(expert, access);
    expect(await connect(expert)).toBe(link);
    await isInConference(expert);
    await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), customer.hearsTone()]);
  }
});

test('colleagues get back to each other by ringing, and a laptop that is opened again ends no call', async () => {
  const line = mortalLine();
  const [laptop, technician] = await Promise.all([
    arrive(platform, { as: 'expert', standIns: [line.standIn] }),
    arrive(platform, { as: 'technician', ...PHONE }),
  ]);
  line.enterLift();
  const expert = await arrive(platform, { as: 'expert', ...PHONE });
  await ringAndAccept(expert, technician, [ERIK, TARA]);
  line.leaveLift();
  await laptop.page.getByText('You are signed in elsewhere').first().waitFor();
  await Promise.all([expert.hearsTone(), technician.hearsTone()]);

  const ways: [Person, Person, string, typeof hangUp][] = [
    [expert, technician, TARA, hangUp],
    [technician, expert, ERIK, reload],
  ];
  for (const [gone, other, name, goAway] of ways) {
    await goAway(gone);
    await isAlone(other);
    await gone.visit('/contacts');
    await callButton(gone, name).click();
    await isInConference(gone);
    await Promise.all([gone.hearsTone(), other.hearsTone()]);
  }
});
