import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import {
  arriveAs,
  callButton,
  connect,
  enterServiceNumber,
  hangUpButton,
  isInConference,
  readServiceNumber,
  ringAndAccept,
  open,
} from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const PHONE = { width: 360, height: 740 };
const ALONE = 'You are the only participant in this conference.';

async function come(equipment?: Parameters<typeof person>[1]) {
  const somebody = await person(platform.address, equipment);
  onTestFinished(somebody.leave);
  return somebody;
}

const isAlone = ({ widgets }: Person) => widgets.getByText(ALONE).first().waitFor();
const isHome = ({ page }: Person) => page.waitForURL(`${platform.address}/`);

async function hangUp(somebody: Person) {
  await hangUpButton(somebody).click();
  await isHome(somebody);
}

test('an expert gets back to their customer by the same number, after a hang-up and after a reload', async () => {
  const [customer, expert] = await Promise.all([come(PHONE), come()]);
  await Promise.all([open(customer), arriveAs(expert, 'expert')]);
  const access = await readServiceNumber(customer);
  await enterServiceNumber(expert, access);
  const link = await connect(expert);
  await Promise.all([isInConference(customer), isInConference(expert)]);
  for (const goAway of [hangUp, async () => void (await expert.page.reload())]) {
    await goAway(expert);
    await isAlone(customer);
    await enterServiceNumber(expert, access);
    expect(await connect(expert)).toBe(link);
    await isInConference(expert);
    await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), customer.hearsTone()]);
  }
});

test('colleagues get back to each other by ringing, whoever of them has gone', async () => {
  const [expert, technician] = await Promise.all([come(), come(PHONE)]);
  await Promise.all([arriveAs(expert, 'expert'), arriveAs(technician, 'technician')]);
  await ringAndAccept(expert, technician, ['Erik Expert', 'Tara Technician']);
  const ways: [Person, Person, string, (one: Person) => Promise<void>][] = [
    [expert, technician, 'Tara Technician', hangUp],
    [technician, expert, 'Erik Expert', hangUp],
    [technician, expert, 'Erik Expert', async ({ page }) => void (await page.reload())],
  ];
  for (const [gone, left, name, goAway] of ways) {
    await goAway(gone);
    await isAlone(left);
    await gone.visit('/contacts');
    await callButton(gone, name).click();
    await isInConference(gone);
    await Promise.all([gone.hearsTone(), left.hearsTone()]);
  }
});
