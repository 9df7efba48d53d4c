/*
 * Plans, moves, cancels and hands over calls on the scheduling page, and follows what that means
 * for others: a notification, a mail with a link, or an editor that is still open. Each test
 * brings its own people to one shared platform, so calls that a test leaves behind are there for
 * the next. Some changes are made straight at the server, to happen behind the back of somebody
 * who is writing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { newUser, restOf, signIn } from '../../platform/testing.ts';
import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import type { Person } from '../roads/person.ts';
import { isInConference } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const button = ({ widgets }: Person, name: string) => widgets.getByRole('button', { name, exact: true });
const field = ({ widgets }: Person, name: string) => widgets.getByRole('textbox', { name, exact: true });
const card = ({ widgets }: Person, name: string) => widgets.getByRole('article', { name });
/**
 * Takes the first link in the mail and keeps only its path, so that each person opens it at the
 * address their own browser uses. A mail without a link fails the test here.
 */
const linkFor = async (address: string) =>
  new URL(/http\S+/.exec(await platform.mailTo(address))![0]).pathname;

test('a planned call brings a colleague from the notification and a guest from the mail', async () => {
  const [expert, colleague, guest] = await Promise.all([
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician' }),
    arrive(platform),
  ]);
  await expert.page.goto('/scheduling');
  await button(expert, 'Add content').click();
  // Nothing is filled in yet, so this must be refused with a message about the title.
  await button(expert, 'Create').click();
  await expert.widgets.getByText('a title must be set!').waitFor();
  await button(expert, 'OK').click();
  // The tags in the title have to be shown as text, since the card is looked up by these very
  // characters.
  await field(expert, 'Title').fill('Pump <i>7</i>');
  await expert.widgets.locator('input[type=file]').first().setInputFiles('public/assets/icons/icon-192.png');
  await expert.widgets.getByRole('img', { name: 'icon-192.png' }).waitFor();
  await expert.widgets.getByRole('searchbox').fill('tara');
  await expert.widgets.getByRole('checkbox', { name: 'Tara Technician' }).check();
  await field(expert, 'Add participant by e-mail').fill('jane@example.org');
  // A double click must still plan a single call. Two cards of this name would make the next line
  // fail, because a locator refuses to click when it finds more than one button.
  await button(expert, 'Create').dblclick();
  await card(expert, 'Pump <i>7</i>').getByRole('button', { name: 'Join' }).click();
  await isInConference(expert);

  await colleague.page.getByRole('button', { name: 'New notifications' }).click();
  const centre = colleague.page.getByRole('dialog', { name: 'Notifications' });
  await centre.getByRole('button', { name: /^Join/ }).first().click();
  await button(colleague, 'Agree').click();
  await isInConference(colleague);

  await guest.page.goto(await linkFor('jane@example.org'));
  const picture = guest.widgets.locator('.preview-picture');
  // A width of 192 means that the guest, who isn't signed in, really got the picture, and not an
  // empty image element.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth), { timeout: 20_000 })
    .toBe(192);
  await button(guest, 'Agree').click();
  // Agreeing isn't enough for a guest: the expert sees the mail address and has to accept it
  // first.
  await expert.widgets.getByText('jane@example.org').first().waitFor();
  await expert.widgets.getByRole('button', { name: 'Accept' }).first().click();
  await isInConference(guest);
  await Promise.all([expert.hearsTone(), colleague.hearsTone(), guest.hearsTone()]);
});

test('on a phone a call is moved by keys and cancelled; a failing server loses nothing', async () => {
  const expert = await arrive(platform, { as: 'expert', width: 360, height: 740 });
  // Looked up at each use, because the frame may be another one after the page has moved on.
  const frame = () => expert.page.frame('rc-frame')!;
  // Opens the details of the call, waits until its agenda is there to be inspected, and then
  // presses the named button.
  const act = async (name: string) => {
    await card(expert, 'Acceptance').getByRole('button', { name: 'Details' }).click();
    await card(expert, 'Acceptance').getByText('Light curtain').waitFor();
    await inspect(frame(), 'agenda');
    await button(expert, name).click();
  };
  // Only the next request for a single call fails. The one after it reaches the server, so the
  // same Update can be pressed again.
  const failOnce = () =>
    expert.page.route('**/api/callControl-scheduling/*', (route) => route.fulfill({ status: 500 }), {
      times: 1,
    });
  await expert.page.goto('/scheduling');
  await act('Edit');

  const date = (which: string) => expert.widgets.getByRole('group', { name: `Scheduled ${which}` });
  const month = date('start').getByRole('spinbutton', { name: 'Month' });
  // Without a month the start is no longer a date, and the message appears as soon as the focus
  // moves on.
  await month.press('Delete');
  await field(expert, 'Location').click();
  await expert.widgets.getByText('Valid start date required').waitFor();

  // On its way to the year the date is in the past more than once.
  await month.click();
  // Fills the parts one after the other, as each passes the focus on when it is full: 03, 04,
  // 2099, 11, 30 and P give 03/04/2099 11:30 PM.
  await expert.page.keyboard.type('030420991130P');
  await field(expert, 'Location').fill('Hall 9');
  // Only the minutes of the end are typed. That the card later says 12:45 AM shows that the rest
  // of the end has moved along with the start, past midnight.
  await date('end').getByRole('spinbutton', { name: 'Minutes' }).click();
  await expert.page.keyboard.type('45');
  // A look into a calendar changes nothing.
  for (const [which, day] of [
    ['end', '4'],
    ['start', '20'],
  ] as const) {
    await date(which).getByRole('button').click();
    const calendar = expert.widgets.getByRole('dialog');
    await calendar.getByRole('gridcell', { name: day, exact: true }).click();
    await inspect(frame(), 'calendar');
    await calendar.getByRole('button', { name: 'Cancel' }).click();
    await calendar.waitFor({ state: 'detached' });
  }
  await inspect(frame(), 'editor');
  await failOnce();
  await button(expert, 'Update').click();
  await expert.widgets.getByText('An error has occurred: ').waitFor();
  await button(expert, 'Update').click();
  await card(expert, 'Acceptance').getByText('Wednesday, 03/04/2099 11:30 PM - 12:45 AM').waitFor();
  // Read before the call is cancelled, as the same link has to lead to a notice afterwards.
  const link = await linkFor('kim.customer@example.org');

  await act('Cancel');
  // The first Cancel only asks; this one, in the dialog, confirms.
  await expert.widgets.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await card(expert, 'Acceptance').waitFor({ state: 'detached' });
  await expert.page.goto(link);
  await expert.widgets.getByText('The conference could not be found.').waitFor();
});

test('a call that is cancelled while somebody writes in it can be kept as a new one', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const title = 'Safety briefing: hydraulics';
  const rest = restOf(platform, await signIn(platform, 'expert'));
  await expert.page.goto('/scheduling');
  await card(expert, title).getByRole('button', { name: 'Details' }).click();
  await button(expert, 'Edit').click();
  await field(expert, 'Title').fill('Second look');
  // Back from a reload, nobody is asked anything.
  await expert.page.reload();
  await expect.poll(() => field(expert, 'Title').inputValue()).toBe('Second look');
  expect(await expert.widgets.getByRole('dialog').count()).toBe(0);

  // Found by its old title, because the new one exists only in the editor. The call is then
  // deleted at the server while the editor stays open.
  const { callID } = (await rest('GET /api/callControl-scheduling')).find((call) => call.title === title)!;
  await rest('DELETE /api/callControl-scheduling/:callID', { callID });
  await button(expert, 'Update').click();
  const question = expert.widgets.getByRole('dialog').filter({ hasText: 'This has been deleted meanwhile.' });
  await inspect(expert.page.frame('rc-frame')!, 'a cancelled call');
  // Keeps what was written by planning it as a new call, under the title from the editor.
  await question.getByRole('button', { name: 'Create' }).click();
  await card(expert, 'Second look').waitFor();
});

test('a colleague looks after the call of somebody who is deactivated, and hears when it is theirs again', async () => {
  const [admin, owner] = await Promise.all(
    ['admin', 'expert'].map(async (name) => restOf(platform, await signIn(platform, name))),
  );
  // The call starts in an hour, 3,600,000 milliseconds from now, and ends an hour later.
  const startDate = Date.now() + 3_600_000;
  await owner!('POST /api/callControl-scheduling', {
    body: {
      title: 'Compressor',
      startDate,
      targetEndDate: startDate + 3_600_000,
      unlockDate: new Date(startDate).toISOString(),
      invitations: [{ user: 'lead' }],
    } as never,
  });
  // Sends the whole user each time. A date in inactiveSince deactivates Erik, and null brings him
  // back.
  const setActive = (isActive: boolean) => {
    const user = newUser({
      name: 'Erik Expert',
      email: 'expert@example.com',
      generatePassword: false,
      registrationMail: false,
      inactiveSince: isActive ? null : new Date().toISOString(),
      inactiveReason: isActive ? null : 'MANUALLY',
    });
    return admin!('PUT /api/users/:id', { id: 'expert', body: { user } });
  };
  // Leaves the new title unsaved in the open editor, so a test can change something before Update.
  // It uses the lead's page, which is declared further down, and may be called only after that.
  const edit = async (name: string, title: string) => {
    await card(lead, name).getByRole('button', { name: 'Details' }).click();
    await button(lead, 'Edit').click();
    await field(lead, 'Title').fill(title);
  };
  await setActive(false);
  const lead = await arrive(platform, { as: 'lead' });
  await lead.page.goto('/scheduling');
  await edit('Compressor', 'Compressor 2');
  await button(lead, 'Update').click();
  await edit('Compressor 2', 'Compressor 3');
  // The owner returns while the second change is being written, so the lead could still open the
  // editor but may no longer save.
  await setActive(true);
  await button(lead, 'Update').click();
  await lead.widgets.getByText('An error has occurred: No access').waitFor();
  // The unsaved text outlasts the reload, which is why the page asks what to do with it.
  await lead.page.reload();
  const question = lead.widgets.getByRole('dialog').filter({ hasText: 'is no longer shared with you' });
  await question.getByRole('button', { name: 'Discard changes' }).click();
  await button(lead, 'Cancel').click();
  // Still the second title: the refused change never reached the call.
  await card(lead, 'Compressor 2').getByText('Erik Expert').waitFor();
});
