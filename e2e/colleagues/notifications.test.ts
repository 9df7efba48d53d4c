/*
 * Checks how one expert's page reacts to news from the platform: colleagues who come online, and
 * invitations to a call. The page stays signed in through both tests, while the other people act
 * through the server's interface or a bare socket, without a browser. Anything that could be over
 * in a moment is watched from before it is caused.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { connectClient, request, restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { openChat } from '../roads/chatRoads.ts';
import { plays, shellOf } from '../roads/client.ts';
import { firstTouch } from '../roads/firstTouch.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { open, signIn } from '../roads/roads.ts';

let platform: LocalPlatform;
let expert: Person;

beforeAll(async () => {
  platform = await startPlatform();
  expert = await person(platform.address);
  await open(expert);
  await signIn(expert);
});
afterAll(async () => {
  await expert.leave();
  await platform.close();
});

test('somebody who comes online changes one mark, and the list of 100 stays where it is', async () => {
  const { page } = expert;
  await page.getByRole('button', { name: 'Contacts' }).click();
  const list = page.getByRole('region', { name: 'Contacts' });
  const technician = list.getByRole('listitem').filter({ hasText: 'Tara Technician' });
  await technician.scrollIntoViewIfNeeded();

  // Remembers the rows, their marks and the scroll position inside the page, and hands back a
  // function that compares them later. The rows are kept as elements, so a list that is drawn anew
  // counts as unsteady even if it looks the same.
  const changes = await list.evaluateHandle((element) => {
    const rows = [...element.querySelectorAll('li')];
    const marksOf = () => rows.map((row) => row.querySelector('[role=img]')?.getAttribute('aria-label'));
    const marks = marksOf();
    const top = element.scrollTop;
    // At a scroll position of 0 staying in place would prove nothing, so the list must have been
    // scrolled. Once false, this stays false, and a jump that is undone still counts.
    let isSteady = top > 0;
    const look = () => {
      isSteady &&= element.scrollTop === top && rows.every((row) => row.isConnected);
    };
    new MutationObserver(look).observe(element, { childList: true, subtree: true });
    element.addEventListener('scroll', look);
    return () => {
      // Looks once more for changes that the observer or the scroll event hasn't reported yet.
      look();
      const changed = rows.filter((_, index) => marksOf()[index] !== marks[index]);
      return { count: rows.length, isSteady, changed: changed.map(({ title }) => title) };
    };
  });

  const { socket } = await connectClient(platform, { token: await tokenOf(platform, 'technician') });
  await technician.getByRole('img', { name: 'Reachable', exact: true }).waitFor();
  const seen = await changes.evaluate((read) => read());
  socket.disconnect();
  expect(seen).toEqual({ count: 100, isSteady: true, changed: ['Tara Technician'] });
});

test('an invitation pops up once and leads into the call; dot, centre and server agree', async () => {
  const { page, widgets } = expert;
  const [lead, own] = await Promise.all([tokenOf(platform, 'lead'), tokenOf(platform, 'expert')]);
  const invite = () =>
    request(platform, '/api/v1/calls', {
      token: lead,
      body: { callData: { invitations: [{ type: 'contacts', value: { _id: 'expert' } }] } },
    });
  const atServer = async () => {
    const all = await restOf(platform, own)('GET /api/users/me/notifications');
    return all.map(({ is_read }) => (is_read ? 'read' : 'unread'));
  };
  const popUp = page.locator('.notification-pop-up');
  const dot = page.getByRole('button', { name: 'New notifications' });
  const bell = page.getByRole('button', { name: 'Notifications', exact: true });
  const centre = page.getByRole('dialog', { name: 'Notifications' });

  // Starts from an empty centre, so that the counts of one below mean this invitation.
  await dot.click();
  await centre.getByRole('button', { name: 'Delete all' }).click();
  await centre.getByText('Nothing new').waitFor();
  await page.keyboard.press('Escape');
  await bell.waitFor();

  // The sound and the first touch of the pop-up are awaited from before the invitation, or they
  // could pass unseen.
  const sound = plays(await shellOf(page), 'notification');
  const touched = firstTouch(page, '.notification-pop-up button');
  await invite();
  expect(await touched).toEqual([]);
  await popUp.getByText('Lea Lead').waitFor();
  await sound;
  expect(await popUp.count()).toBe(1);

  await page.reload();
  await dot.click();
  await centre.getByText('Lea Lead').waitFor();
  expect(await centre.getByRole('article').count()).toBe(1);
  expect(await atServer()).toEqual(['unread']);

  await centre.getByText('Lea Lead').click();
  await page.keyboard.press('Escape');
  await bell.waitFor();
  expect(await atServer()).toEqual(['read']);

  // A chat fills the screen.
  await openChat(expert, 'Press line 4');
  await invite();
  await popUp.getByRole('button', { name: 'Join', exact: true }).click();
  await widgets.getByText('Conference of Lea Lead').waitFor();
  // A trial click checks that the button can be reached, without agreeing.
  await widgets.getByRole('button', { name: 'Agree' }).click({ trial: true });
  // One entry after the second invitation too, and joining has marked it as read.
  await expect.poll(atServer).toEqual(['read']);
});
