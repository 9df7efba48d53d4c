/*
 * Checks where the Back button leads in the client: past closed pages, out of dialogs and embedded
 * screens, and around a running call. Every test starts with a new person who has just opened the
 * client, while the platform is shared by them all. A test either goes back and polls the address
 * it should reach, or expects the client to undo the move and then looks at what was closed or
 * asked instead. A second person is kept in a shared variable, so that the cleanup after a test
 * reaches them too.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';

import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { type Page, person, type Person } from '../roads/person.ts';
import {
  arriveAs,
  connect,
  enterServiceNumber,
  isInConference,
  open,
  readServiceNumber,
  signIn,
} from '../roads/roads.ts';

let platform: LocalPlatform;
let expert: Person;
let other: Person | undefined;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

beforeEach(async () => {
  expert = await person(platform.address);
  await open(expert);
});
afterEach(() => Promise.all([expert.leave(), other?.leave()]));

/**
 * history.back only starts the move, so a caller has to wait for an address or an element
 * afterwards.
 */
const back = (page: Page) => page.evaluate(() => history.back());
/**
 * Addresses on the platform are compared without their origin, as in "/contacts". Others stay
 * whole, which is why "about:blank" can be expected as well.
 */
const isOn = (page: Page, path: string) =>
  expect.poll(() => page.url().replace(platform.address, ''), { timeout: 30_000 }).toBe(path);

/** Resolves when the browser has gone back and was sent forward again. */
const backInVain = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // The first popstate comes from going back, the second from the client going forward
        // again. If the client accepts the step back, the second does not come and the test fails.
        // The listener stays, but any further move takes the count past 2 and has no effect.
        let moves = 0;
        addEventListener('popstate', () => ++moves === 2 && resolve());
        history.back();
      }),
  );

async function chooseFromMenu(page: Page, name: string) {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name }).first().click();
}

/**
 * The button appears once the sign-in has gone through, so later steps do not run ahead of it.
 */
async function signInAndWait(somebody: Person) {
  await signIn(somebody);
  await somebody.page.getByRole('button', { name: 'Provide Service' }).first().waitFor();
}

test('Back passes the pages that a sign-in or a sign-out has closed', async () => {
  const { page } = expert;
  const goHome = async () => {
    await page.locator('.logo').click();
    await isOn(page, '/');
  };
  await page.getByRole('button', { name: 'Get Service' }).first().click();
  await isOn(page, '/get-service');
  await goHome();
  await page.getByRole('button', { name: 'Sign in' }).first().click();
  await page.getByRole('textbox', { name: 'E-mail' }).fill('expert@example.com');
  await page.getByRole('textbox', { name: 'Password' }).fill('demo');
  await page.keyboard.press('Enter');
  await isOn(page, '/');
  // The tab has been to the start page, /get-service, the start page, the sign-in and the start
  // page again. Back has to pass the sign-in and the start page before it, and end at
  // /get-service.
  await back(page);
  await isOn(page, '/get-service');

  await goHome();
  await page.getByRole('button', { name: 'Provide Service' }).first().click();
  await isOn(page, '/provide-service');
  await chooseFromMenu(page, 'Sign out');
  // The menu entry merely opens a question; this press within the dialog signs out.
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
  await isOn(page, '/');
  // The same holds for a sign-out: /provide-service needs a signed-in person, so Back passes it
  // and reaches /get-service again.
  await back(page);
  await isOn(page, '/get-service');
});

test("on a tab's first page Back closes the menu, or a dialog, and only then leaves the client", async () => {
  const { page } = expert;
  await page.getByRole('button', { name: 'Menu' }).click();
  await backInVain(page);
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await chooseFromMenu(page, 'Language');
  await page.getByRole('dialog').getByRole('heading', { name: 'Language' }).waitFor();
  await backInVain(page);
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await isOn(page, '/');
  // With nothing left open, Back leaves the client for the blank page the tab began with.
  await back(page);
  await isOn(page, 'about:blank');
});

test('in a dialog that Escape does not close, Back does what its close button does', async () => {
  const { page } = expert;
  await signIn(expert, 'admin@example.com');
  await page.getByRole('button', { name: 'Add user' }).click();
  // The dialog must be up before Back is pressed, or there would be nothing for it to close.
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).waitFor();
  await backInVain(page);
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await isOn(page, '/admin');
});

test('Back closes a dialog of an embedded screen, on a first page too', async () => {
  const { page, widgets } = expert;
  await signInAndWait(expert);
  await enterServiceNumber(expert, { number: '123456789', password: '12345' });
  await page.keyboard.press('Enter');
  await widgets.getByRole('dialog').waitFor();
  await backInVain(page);
  await widgets.getByRole('dialog').waitFor({ state: 'hidden' });
  await isOn(page, '/provide-service');
});

test('Back asks before it ends a call, on a first page too, and leads on after the hang-up', async () => {
  // Also assigned to the shared variable, so that afterEach releases the customer.
  const customer = (other = await person(platform.address));
  await Promise.all([open(customer), signInAndWait(expert)]);
  await enterServiceNumber(expert, await readServiceNumber(customer));
  await connect(expert);
  await Promise.all([isInConference(customer), isInConference(expert)]);
  const question = ({ widgets }: Person) =>
    widgets.getByRole('dialog', { name: 'Do you really want to leave' });
  await backInVain(customer.page);
  await question(customer).waitFor();
  // A second Back while the question is open counts as staying: it closes the question and the
  // call goes on.
  await backInVain(customer.page);
  await question(customer).waitFor({ state: 'hidden' });
  await backInVain(expert.page);
  await question(expert).getByRole('button', { name: 'Stay in conference' }).click();
  // Checks both ends and the moving picture, since an address alone would not show that the call
  // survived.
  await Promise.all([isInConference(customer), isInConference(expert), expert.seesMovingPicture()]);

  await backInVain(expert.page);
  await question(expert).getByRole('button', { name: 'Leave conference' }).click();
  await isOn(expert.page, '/');
  // After the hang-up Back leads to the page from before the call, not into the ended conference.
  await back(expert.page);
  await isOn(expert.page, '/provide-service');
});

test('Back does not leave the page of somebody who went on elsewhere, and "Reload" returns them to their work', async () => {
  const { page } = expert;
  await signInAndWait(expert);
  await chooseFromMenu(page, 'Contacts');
  await isOn(page, '/contacts');
  other = await person(platform.address);
  await open(other);
  // The second sign-in, made in the same way as the first, sends the first person to
  // /other-instance-logged-in.
  await signInAndWait(other);
  await isOn(page, '/other-instance-logged-in');
  await backInVain(page);
  await isOn(page, '/other-instance-logged-in');
  await page.getByRole('button', { name: 'Reload' }).click();
  await page.getByRole('searchbox').waitFor();
  // Reload leads to the page they were taken from, not to the start page.
  await isOn(page, '/contacts');
});

test('a sign-out on that page reaches the identity provider, and Back does not lead there again', async () => {
  const { page } = expert;
  const signInElsewhere = async ({ page }: Person) => {
    await page.goto('/login');
    await page.getByRole('button', { name: 'Company account' }).click();
    await page.getByLabel('Password').fill('demo');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'Provide Service' }).first().waitFor();
  };
  await signInElsewhere(expert);
  await page.getByRole('button', { name: 'Get Service' }).first().click();
  await isOn(page, '/get-service');
  other = await person(platform.address);
  await open(other);
  await signInElsewhere(other);
  await isOn(page, '/other-instance-logged-in');

  // Collects events in the order they happen. The answer of the provider has to come before the
  // page loads anew, as a load could otherwise cut the sign-out short.
  const happened: string[] = [];
  page.on('response', (answer) => answer.url().endsWith('/logout/idp') && happened.push('provider'));
  // The wait begins before the click, so that the load cannot be missed.
  const reloaded = page.waitForEvent('load').then(() => happened.push('reload'));
  await page.getByRole('button', { name: 'Sign out' }).click();
  await reloaded;
  expect(happened).toEqual(['provider', 'reload']);

  await page.getByRole('button', { name: 'Sign in' }).first().waitFor();
  await back(page);
  // Back passes the page about the other instance and lands on the one visited before it.
  await isOn(page, '/get-service');
});

test('inside an embedded screen Back goes one step back, then out; what was left by its own button stays closed', async () => {
  const { page, widgets } = expert;
  const press = (name: string) => widgets.getByRole('button', { name, exact: true }).first().click();
  const sees = (heading: string) => widgets.getByRole('heading', { name: heading }).first().waitFor();
  await signInAndWait(expert);
  await chooseFromMenu(page, 'Instructions');
  await isOn(page, '/instructions');
  // The first one imports an instruction.
  await widgets.getByRole('button', { name: 'Add content' }).last().click();
  await sees('New instruction');
  await back(page);
  await sees('Instructions');
  await page.goForward();
  await sees('New instruction');
  // The step inside the embedded screen has to outlast a reload, so the editor is expected again
  // and not the list.
  await page.reload();
  await sees('New instruction');
  await press('Cancel');
  await sees('Instructions');
  // Cancel has closed the editor, so Back leaves the embedded screen at once and does not open it
  // again.
  await back(page);
  await isOn(page, '/');
});

test("the phone's own button goes back inside an embedded screen too, and closes what lies above a page", async () => {
  other = await person(platform.address, { host: 'android', width: 390, height: 780 });
  const { page, widgets, visit } = other;
  const press = () => page.evaluate(() => window.standIns.tell('backbutton'));
  await arriveAs(other, 'lead');
  await visit('/instructions');
  await widgets.getByRole('button', { name: 'Add content' }).last().click();
  await widgets.getByRole('heading', { name: 'New instruction' }).waitFor();
  // Now three layers lie on top of each other, and each press takes off one: first the menu, then
  // the editor. The third finds no step left and brings up the hint about leaving the app.
  await page.getByRole('button', { name: 'Menu' }).click();
  await press();
  await page.getByRole('dialog', { name: 'Menu' }).waitFor({ state: 'hidden' });
  await press();
  await widgets.getByRole('heading', { name: 'Instructions' }).waitFor();
  await press();
  await page.getByText('Press Back again to leave the app.').waitFor();

  await visit('/admin');
  await page.getByRole('button', { name: 'Add user' }).click();
  const editor = page.getByRole('dialog', { name: 'User' });
  await editor.waitFor();
  await press();
  await editor.waitFor({ state: 'hidden' });
});

test('in the console the menu and Back lead out of an editor, and then Back to the former view', async () => {
  const { page, widgets } = expert;
  await signIn(expert, 'admin@example.com');
  // On the second round the menu button is pressed while the editor is still open, and has to lead
  // back to the list. Two steps back are enough afterwards, one to the list and one to the users,
  // so the repeated visit adds none.
  for (let visit = 0; visit < 2; visit++) {
    await page.getByRole('button', { name: 'Content', exact: true }).click();
    await widgets.getByRole('button', { name: 'privacy', exact: true }).click();
    await widgets.getByRole('button', { name: 'Save' }).waitFor();
  }
  await back(page);
  await widgets.getByRole('button', { name: 'privacy', exact: true }).waitFor();
  await back(page);
  await page.getByRole('button', { name: 'Add user' }).waitFor();
  await isOn(page, '/admin');
});
