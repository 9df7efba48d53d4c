import { afterAll, beforeAll, expect, test } from 'vitest';

import { openDrawer } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, hangUpButton, ringAndAccept } from '../roads/roads.ts';

const NAMES: [string, string] = ['Erik Expert', 'Tara Technician'];
/** A line that is dead without a word is found out after 13 s. */
const PATIENTLY = { timeout: 45_000 };

const line = mortalLine();
let platform: LocalPlatform;
let tara: Person;
let erik: Person;

beforeAll(async () => {
  platform = await startPlatform();
  [tara, erik] = await Promise.all([
    person(platform.address, { standIns: [line.standIn] }),
    person(platform.address),
  ]);
  await Promise.all([arriveAs(tara, 'technician'), arriveAs(erik, 'expert')]);
  await ringAndAccept(erik, tara, NAMES);
});
afterAll(async () => {
  await Promise.all([tara.leave(), erik.leave()]);
  await platform.close();
});

async function writeInChat(somebody: Person, text: string) {
  const chat = await openDrawer(somebody, 'Chat');
  await chat.getByRole('textbox', { name: 'Chat input' }).fill(text);
  await somebody.page.keyboard.press('Enter');
  await chat.getByRole('article').getByText('Sending …').waitFor();
}

const isOutOfCall = ({ page }: Person) => page.waitForURL((url) => !url.href.includes('/conference'));

test('what is written on a dead line, in the chat and in the notes, is there once for everybody', async () => {
  line.enterLift();
  await writeInChat(tara, 'Line 4 leaks');
  const notes = await openDrawer(tara, 'Notes');
  await notes.getByRole('button', { name: 'Edit' }).click();
  await notes.getByRole('textbox', { name: 'Title' }).fill('Press 4');
  await notes.getByRole('button', { name: 'Update' }).click();
  line.leaveLift();

  const read = await openDrawer(erik, 'Notes');
  await read.getByText('Press 4').waitFor(PATIENTLY);
  await read.getByText('Currently being edited by').waitFor({ state: 'detached' });
  await notes.getByRole('button', { name: 'Edit' }).waitFor();
  for (const one of [tara, erik]) {
    const messages = (await openDrawer(one, 'Chat')).getByRole('article');
    await messages.getByText('Line 4 leaks').waitFor(PATIENTLY);
    expect(await messages.count()).toBe(1);
  }
});

test('who hangs up in a lift is heard out, asked about their notes, and called again without loading anything anew', async () => {
  const notes = await openDrawer(tara, 'Notes');
  await notes.getByRole('button', { name: 'Edit' }).click();
  await notes.getByRole('textbox', { name: 'Description' }).fill('Four bolts');
  line.enterLift();
  // What the dead line was asked for never comes.
  await tara.page.route('**/offerNotes-*.js', () => {}, { times: 1 });
  await writeInChat(tara, 'The valve is shut');
  await hangUpButton(tara).click();
  await isOutOfCall(tara);
  line.leaveLift();
  const question = tara.page.getByRole('dialog', { name: 'Your notes of the call are not saved yet' });
  await question.getByText('Four bolts').waitFor(PATIENTLY);
  await question.getByRole('button', { name: 'Save' }).click();
  await erik.widgets.getByText('The valve is shut').waitFor(PATIENTLY);
  // For him she was first out of reach; the question about that goes with her.
  await erik.widgets.getByRole('button', { name: 'End Call' }).waitFor({ state: 'detached', ...PATIENTLY });
  await hangUpButton(erik).click();
  await isOutOfCall(erik);
  await ringAndAccept(erik, tara, NAMES);
});

test('notes that were not saved when the call ends go into its record', async () => {
  const notes = await openDrawer(erik, 'Notes');
  await notes.getByRole('button', { name: 'Edit' }).click();
  await notes.getByRole('textbox', { name: 'Description' }).fill('The seal is worn');
  await openDrawer(erik, 'Chat');
  await hangUpButton(erik).click();
  const question = erik.page.getByRole('dialog', { name: 'Your notes of the call are not saved yet' });
  await question.getByText('The seal is worn').waitFor();
  await question.getByRole('button', { name: 'Save' }).click();
  await erik.page.getByText('The call was saved.').waitFor();
});

test('what is written on an iPhone in a lift is there once for everybody', async () => {
  await tara.leave();
  tara = await person(platform.address, { host: 'ios', width: 390, height: 844, standIns: [line.standIn] });
  await arriveAs(tara, 'technician');
  await ringAndAccept(erik, tara, NAMES);
  line.enterLift();
  await writeInChat(tara, 'The pump runs');
  line.leaveLift();
  const messages = (await openDrawer(erik, 'Chat')).getByRole('article');
  await messages.getByText('The pump runs').waitFor(PATIENTLY);
  expect(await messages.count()).toBe(1);
});
