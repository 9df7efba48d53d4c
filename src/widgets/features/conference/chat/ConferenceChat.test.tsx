// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';

import type { HistoryEntry } from '../../../../protocol/conference.ts';
import { connected, member, showPart, towards } from '../controls/testing.tsx';
import ConferenceChat from './ConferenceChat.tsx';

const line = (name: string, action: string, id: string, message?: string): HistoryEntry => ({
  id,
  user: { id: name.toLowerCase(), name },
  action: { name: action, params: { message }, timestamp: new Date(2024, 3, 5, 14, 5).toISOString() },
});
const says = (name: string, message: string) => line(name, 'chat', message, message);
const messages = (count: number) => Array.from({ length: count }, (_, place) => says('Carl', `m${place}`));
const textsOf = (elements: Iterable<Element>) => [...elements].map(({ textContent }) => textContent);
const readMark = (lastSeenChatMessage: number) => ['update_persistences', 'me', { lastSeenChatMessage }];

it('names the sender once for a row of messages, and anew after somebody came or went', async () => {
  const history = [
    line('Carl', 'join', '1'),
    says('Carl', '%3Cb%3Eone'),
    line('Eve', 'hand', '2'),
    { ...says('Carl', 'secret'), isHidden: true },
    line('Dora', 'hang_up', '3'),
    says('Carl', '100%'),
    says('Eve', 'mine'),
  ];
  await showPart(<ConferenceChat />, { history });
  expect(textsOf(document.querySelectorAll('article, .conference-chat-divider'))).toEqual([
    'Carl joined',
    'Carl<b>one14:05',
    'This message has been deleted.14:05',
    'Dora left the conference',
    'Carl100%14:05',
    'Memine14:05',
  ]);
});

it.each([
  ['their address', 'gina@example.org', 'Gina'],
  ['their number, beside the owner of the address', '123456789', 'Another Gina'],
])('shows an invited guest their own messages where the server knows them by %s', async (_, id, name) => {
  const office = member('Office', { id: 'gina@example.org', name });
  const guest = member('Guest', { id, name: 'Gina' });
  const first = {
    ...connected(office, ...(id === office.id ? [] : [guest])),
    history: [{ ...says('Gina', 'mine'), user: { id, name: 'Gina' } }],
  };
  const guests = { serviceID: '123456789', socketUser: { email: office.id, name: 'Gina' } };
  const { update } = await showPart(<ConferenceChat />, first, {}, guests);
  expect(textsOf(screen.getAllByRole('article'))).toEqual(['Memine14:05']);
  // The server took them for gone.
  update(connected(office));
  expect(textsOf(screen.getAllByRole('article'))).toEqual(['Memine14:05']);
});

it('sends what was typed and picked, with or without Shift, but never blanks alone', async () => {
  const { sent, update } = await showPart(<ConferenceChat />);
  const input = screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Chat input' });
  await userEvent.type(input, '  {Enter}');
  expect([sent(), input.value]).toEqual([[], '  ']);

  await userEvent.keyboard('a&b');
  fireEvent.keyDown(input, { key: 'Enter', isComposing: true });
  // Safari's key that ends a composed word.
  fireEvent.keyDown(input, { key: 'Enter', keyCode: 229 });
  await userEvent.click(screen.getByRole('button', { name: 'Emoji' }));
  await userEvent.click(screen.getByText('🙂'));
  await userEvent.keyboard('{Shift>}{Enter}');
  const message = '%20%20a%26b%20%F0%9F%99%82';
  expect(sent()).toEqual([['chat', 'me', { message, id: expect.any(String) }]]);
  expect([input.value, screen.queryByRole('toolbar')]).toEqual(['', null]);

  expect(textsOf(screen.getAllByRole('article'))).toEqual(['Me  a&b 🙂Sending …']);
  update({ history: [says('Eve', message)] });
  expect(textsOf(screen.getAllByRole('article'))).toEqual(['Me  a&b 🙂14:05']);
});

it('holds half a message when the chat was closed, but not in the next call', async () => {
  function Drawer() {
    const [isOpen, setOpen] = useState(true);
    return (
      <>
        <button type="button" onClick={() => setOpen(!isOpen)}>
          Switch
        </button>
        {isOpen && <ConferenceChat />}
      </>
    );
  }
  const { shell } = await showPart(<Drawer />);
  const input = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Chat input' });
  await userEvent.type(input(), 'The old seal');
  const button = screen.getByRole('button', { name: 'Switch' });
  await userEvent.click(button);
  await userEvent.click(button);
  expect(input().value).toBe('The old seal');
  act(() => shell.send('conference-information', { callID: 'C2' }));
  expect(input().value).toBe('');
});

it('says so when the call takes no more messages', async () => {
  const { deliver, sent } = await showPart(<ConferenceChat />);
  await userEvent.type(screen.getByRole('textbox', { name: 'Chat input' }), 'More{Enter}');
  const [[, , params]] = sent() as [[string, string, { id: string }]];
  deliver('error', { action: 'chat', id: params.id });
  expect(textsOf(screen.getAllByRole('article'))).toEqual(['MeMoreNot sent']);
});

it('marks as read only what was seen, and counts the rest on the way down', async () => {
  const { sent, update } = await showPart(<ConferenceChat />, { history: messages(1) });
  const list = screen.getByRole('log');
  Object.defineProperties(list, { scrollHeight: { value: 20_500 }, clientHeight: { value: 500 } });
  const scrollTo = (scrollTop: number) => fireEvent.scroll(list, { target: { scrollTop } });
  update({ history: messages(2) });
  expect(sent()).toEqual([readMark(2)]);

  // Just beyond the last two percent.
  scrollTo(19_500);
  update({ history: messages(3) });
  update({ history: messages(4) });
  expect([sent(), list.scrollTop]).toEqual([[], 19_500]);
  expect(screen.getByRole('button', { name: 'arrow_down', description: '2' })).toBeTruthy();

  scrollTo(20_000);
  expect(sent()).toEqual([readMark(4)]);
  expect(screen.queryByRole('button', { name: 'arrow_down' })).toBeNull();
});

it.each([
  ['Eve', false, ['Copy', 'Delete']],
  ['Eve', true, ['Restore']],
  ['Carl', false, ['Copy']],
  ['Carl', true, []],
])("offers for %s's message (deleted: %s) %j", async (name, isHidden, items) => {
  await showPart(<ConferenceChat />, { history: [{ ...says(name, 'hi'), isHidden }] });
  expect(fireEvent.contextMenu(screen.getByRole('article'))).toBe(false);
  expect(screen.queryAllByRole('menuitem').map((item) => item.lastChild?.textContent)).toEqual(items);
});

it('deletes only with the permission', async () => {
  const { sent, update } = await showPart(<ConferenceChat />, { history: [says('Eve', 'hi')] });
  const remove = async () => {
    fireEvent.contextMenu(screen.getByRole('article'));
    await userEvent.click(screen.getByRole('menuitem', { name: 'Delete' }));
  };
  await remove();
  expect(sent()).toEqual([]);
  update(connected(member('Eve', { skills: { hide_history_entry: towards('me') } })));
  await remove();
  expect(sent()).toEqual([['hide_history_entry', 'eve', { id: 'hi' }]]);
});

it('on a phone, opens a link with one tap and copies with two', async () => {
  const user = userEvent.setup();
  const openLink = vi.fn<(address: string) => void>();
  const history = [says('Carl', 'see%20https://a.example')];
  await showPart(<ConferenceChat />, { history }, { isMobile: true, openLink });
  await user.click(screen.getByRole('link'));
  expect([openLink.mock.calls, screen.queryByRole('menu')]).toEqual([[['https://a.example']], null]);

  await user.click(screen.getByRole('article'));
  await user.click(screen.getByRole('menuitem', { name: 'Copy' }));
  expect(await navigator.clipboard.readText()).toBe('see https://a.example');
});

it.each<[string, Partial<Clipboard> | undefined]>([
  ['a phone app, whose web view refuses it', { writeText: async () => Promise.reject(new DOMException()) }],
  ['a page without https', undefined],
])('copies also in %s', async (_, clipboard) => {
  await showPart(<ConferenceChat />, { history: [says('Carl', 'K-17')] });
  const copied: unknown[] = [];
  // As in a browser, what is selected has the focus, unless the menu takes it back.
  vi.spyOn(HTMLTextAreaElement.prototype, 'select').mockImplementation(function select(
    this: HTMLTextAreaElement,
  ) {
    this.focus();
  });
  document.execCommand = () => copied.push((document.activeElement as HTMLTextAreaElement).value) > 0;
  const user = userEvent.setup();
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(clipboard as Clipboard);
  fireEvent.contextMenu(screen.getByRole('article'));
  await user.click(screen.getByRole('menuitem', { name: 'Copy' }));
  expect(copied).toEqual(['K-17']);
});
