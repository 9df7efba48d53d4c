import { connectClient, restOf, signIn as tokenOf } from '../../platform/testing.ts';
import type { LocalPlatform } from './localPlatform.ts';
import type { Person } from './person.ts';

export const chatEntry = ({ page }: Person) =>
  page.getByRole('navigation').getByTitle('Chat', { exact: true });
export const chatRow = ({ page }: Person, name: string) =>
  page.locator('.chat-row').filter({ has: page.getByText(name, { exact: true }) });
export const messages = ({ page }: Person) => page.getByRole('region', { name: 'Messages' });
export const message = (person: Person, hasText: string | RegExp) =>
  messages(person).getByRole('listitem').filter({ hasText });
export const messageField = ({ page }: Person) => page.getByRole('textbox', { name: 'Message' });

export async function openChat(person: Person, name: string) {
  await chatEntry(person).click();
  await chatRow(person, name).getByRole('button').click();
  await messages(person).and(person.page.locator('[aria-busy="false"]')).waitFor();
}

export async function leaveChat(person: Person) {
  await person.page.locator('.chat-toolbar').getByRole('button', { name: 'Close' }).click();
  await messages(person).waitFor({ state: 'hidden' });
}

export async function write(person: Person, text: string) {
  await messageField(person).fill(text);
  await person.page.keyboard.press('Enter');
}

/** Sends a voice message of at least so many seconds in a chat that is open. */
export async function recordVoice({ page }: Person, seconds = 1) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  await press('Record a voice message');
  await page
    .getByRole('timer')
    .getByText(new RegExp(`00:0[${seconds}-9] / 05:00`))
    .waitFor();
  await press('Send');
}

/** A group of the lead's with the expert, in which the lead has written "Line 1" and so on. */
export async function fillGroup(platform: LocalPlatform, name: string, lines: number) {
  const token = await tokenOf(platform, 'lead');
  const rest = restOf(platform, token);
  const participants = await rest('GET /api/users/me/contacts/', { query: { search: 'Erik Expert' } });
  const { _id } = await rest('POST /api/chats', {
    body: { type: 'group', name, description: '', participants },
  });
  const lead = await connectClient(platform, { token });
  for (let line = 1; line <= lines; line++) {
    const textContent = `Line ${line}${line % 7 === 0 ? '\nwith a second one' : ''}`;
    lead.emit('chat:message', { body: { chat: { _id }, uuid: `${name} ${line}`, textContent } });
    await lead.next('chat:message:server:received');
  }
  lead.socket.disconnect();
}
