import { randomUUID } from 'node:crypto';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { request, signIn as tokenOf } from '../../platform/testing.ts';
import { arrive } from '../roads/arrivals.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { hangUpButton, isInConference, startCall } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/** Follows a link on a page of another site, which may hide where it stands. */
async function follow({ page }: Person, path: string, rel = '') {
  const site = 'http://elsewhere.example/';
  await page.route(site, (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<a href="${platform.address}${path}" rel="${rel}">You have won</a>`,
    }),
  );
  await page.goto(site);
  await page.getByRole('link').click();
}

const keptToken = ({ page }: Person): Promise<string> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('ngStorage-token') ?? 'null'));

const userOf = async (token: string) => (await request(platform, '/api/users/me', { token })).data;

test("a link with a stranger's sign-in asks first, whoever is signed in; who agrees leaves nothing behind", async () => {
  const path = `/get-service?access_token=${await tokenOf(platform, 'lead')}`;
  const answer = (somebody: Person, name: string) =>
    somebody.page
      .getByRole('dialog', { name: 'Continue as Lea Lead?' })
      .getByRole('button', { name })
      .click();
  const isThere = (somebody: Person) =>
    somebody.widgets.getByRole('textbox', { name: 'Service Number' }).waitFor();

  const expert = await arrive(platform, { as: 'expert' });
  const own = await keptToken(expert);
  await follow(expert, path);
  await answer(expert, 'No');
  await isThere(expert);
  expect(await userOf(await keptToken(expert))).toMatchObject({ name: 'Erik Expert' });

  const memory = 'redux-state:remoteServiceLocal';
  await expert.page.evaluate((name) => localStorage.setItem(name, '{}'), memory);
  await follow(expert, path);
  await answer(expert, 'Yes');
  await isThere(expert);
  expect(await userOf(await keptToken(expert))).toMatchObject({ name: 'Lea Lead' });
  expect((await request(platform, '/api/users/me', { token: own })).status).toBe(401);
  expect(await expert.page.evaluate((name) => localStorage.getItem(name), memory)).toBeNull();

  const guest = await arrive(platform);
  await follow(guest, path);
  await answer(guest, 'No');
  await isThere(guest);
  expect(await keptToken(guest)).toBeFalsy();
});

test('a link to a call that somebody has left opens its lobby, with microphone and camera off', async () => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  onTestFinished(() => Promise.all([customer.leave(), expert.leave()]).then(() => {}));
  const link = await startCall(customer, expert);

  for (const [somebody, other, hangsUp] of [
    [expert, customer, true],
    [customer, expert, true],
    [expert, customer, false],
  ] as const) {
    if (hangsUp) {
      await hangUpButton(somebody).click();
      await somebody.page.waitForURL(`${platform.address}/`);
    }
    await follow(somebody, link, hangsUp ? '' : 'noreferrer');
    const enter = somebody.widgets.getByRole('button', { name: 'Agree' });
    await enter.waitFor();
    expect(await somebody.sendsSound()).toBe(false);
    await enter.click();
    await other.widgets.getByRole('button', { name: 'Accept join' }).click();
    await isInConference(somebody);
  }

  // A member whose page closed in the middle of the call comes back without a question.
  await expert.page.reload();
  await isInConference(expert);
});

test('a link to a call leads nowhere else on the server', async () => {
  const guest = await arrive(platform);
  const opened: string[] = [];
  guest.page.on('framenavigated', (frame) => opened.push(new URL(frame.url()).pathname));
  await follow(guest, `/join/${randomUUID()}%2F..%2F..%2Fapi%2Ffeatures%2Fenabled%2F`);
  await guest.page.waitForURL(`${platform.address}/`);
  expect(opened.filter((path) => path.startsWith('/api'))).toEqual([]);
});
