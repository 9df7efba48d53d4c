import type { Person } from './person.ts';

/** The way from a fresh browser to the start page: camera and microphone are chosen once, but not on glasses. */
export async function open({ page, visit, wearsGlasses }: Person, path = '/') {
  await visit(path);
  if (wearsGlasses) return;
  // The Android app tries every size of its cameras first.
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click({ timeout: 90_000 });
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
}

export async function signIn({ page, visit }: Person, email = 'expert@example.com', password = 'demo') {
  await visit('/login');
  await page.getByRole('textbox', { name: 'E-mail' }).fill(email);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.keyboard.press('Enter');
}

/** Comes back from a sign-in as the server's own page does. Glasses have no keyboard to sign in with. */
export const returnFromSignOn = ({ page }: Person, server: string, token: string) =>
  page.goto(`${server}/?access_token=${token}`, { referer: `${server}/auth/` });

/** What the customer reads aloud. */
export async function readServiceNumber({ visit, widgets }: Person) {
  await visit('/get-service');
  const read = async (label: string) => {
    const field = widgets.getByRole('textbox', { name: label });
    await field.and(widgets.locator(':not([value=""])')).waitFor();
    return field.inputValue();
  };
  return { number: await read('Service Number'), password: await read('Password') };
}

export async function enterServiceNumber(
  { visit, widgets }: Person,
  { number, password }: { number: string; password: string },
) {
  await visit('/provide-service');
  await widgets.getByRole('textbox', { name: 'Service Number' }).fill(number);
  await widgets.getByRole('textbox', { name: 'Password' }).fill(password);
}

/** Resolves with the path of the link that brings others into the call. */
export async function connect({ page }: Person) {
  const joining = page.waitForEvent('framenavigated', (frame) => frame.url().includes('/join/'));
  await page.keyboard.press('Enter');
  return (await joining).url().replace(/^.*(?=\/join\/)|\?.*$/g, '');
}

export const hangUpButton = ({ widgets }: Person) => widgets.getByRole('button', { name: 'Hang up' });

export async function switchMicrophone({ widgets }: Person, isOpen: boolean) {
  const showing = (isOn: boolean) =>
    widgets.getByRole('button', { name: 'Mute', exact: true, pressed: !isOn });
  await showing(!isOpen).click();
  await showing(isOpen).waitFor();
}

export async function isInConference(person: Person, timeout = 30_000) {
  await person.page.waitForURL('**/conference', { timeout });
  await hangUpButton(person).waitFor({ timeout });
}

/** Leads from two fresh browsers to a call with sound and picture. Resolves with the path of its link. */
export async function startCall(customer: Person, expert: Person) {
  await Promise.all([open(customer), open(expert)]);
  await signIn(expert);
  await expert.page.getByText('Provide Service').first().waitFor();
  await enterServiceNumber(expert, await readServiceNumber(customer));
  const link = await connect(expert);
  await Promise.all([isInConference(customer), isInConference(expert)]);
  await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), customer.hearsTone()]);
  return link;
}

/** Leads from a fresh browser to the start page of the demo account `name`. */
export async function arriveAs(somebody: Person, name: string) {
  await open(somebody);
  await signIn(somebody, `${name}@example.com`);
  await somebody.page.waitForURL((url) => !url.href.includes('/login'));
}

/** The button that calls a person in an open list of contacts. */
export const callButton = ({ page }: Person, name: string) =>
  page.getByRole('button', { name: `Call ${name}`, exact: true });

/** The dialog of a call that rings, on either side. */
export const callDialog = ({ page }: Person, otherParty: string) =>
  page.getByRole('dialog', { name: otherParty });

/** Leads from two start pages to a call with sound. `names` are those of the caller and the callee. */
export async function ringAndAccept(caller: Person, callee: Person, names: [string, string]) {
  await caller.visit('/contacts');
  await callButton(caller, names[1]).click();
  await callDialog(callee, names[0]).getByRole('button', { name: 'Accept' }).click();
  await Promise.all([isInConference(caller), isInConference(callee)]);
  await Promise.all([caller.hearsTone(), callee.hearsTone()]);
}
