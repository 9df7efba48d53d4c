// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { testShell, type Situation } from '../../testing.tsx';
import texts from '../../texts/en.json';
import { NoxaParticipants } from '../participants/NoxaParticipants.tsx';
import { readingTime } from './chatProvider.ts';
import { SidenavConference } from './SidenavConference.tsx';

const me = { id: 'me@example.com', name: 'Erik van Expert' };
const guest = { id: '123 456 789', name: 'Unregistered User' };
const robin = { id: '7', email: '7', name: 'Robin', inviteID: 'i1' };

async function setUp({ user, platform }: Situation = {}) {
  const frame = await testShell({
    page: 'conference',
    user: { email: me.id, name: me.name, role: 'expert', ...user },
    platform,
    tables: { en: texts },
  });
  const receive: typeof frame.receive = (...event) => act(() => frame.receive(...event));
  receive('connect');
  await frame.enterCall('c1');
  receive('callControl:userJoined', { ...guest, callID: 'c1', participants: [me, guest] });
  frame.show(<SidenavConference onClose={frame.shell.panels.close} />);
  return {
    ...frame,
    receive,
    sentAs: (name: string) => frame.sent.flatMap(([event, payload]) => (event === name ? [payload] : [])),
    write: (chatMessage: unknown) =>
      receive('callControl:callMessage', {
        from: guest,
        callID: 'c1',
        method: 'MESSAGE',
        module: 'chat',
        body: { chatMessage },
      }),
    async open(name: string) {
      act(() => frame.shell.panels.toggle('chat'));
      fireEvent.click(await screen.findByRole('tab', { name }, { timeout: 20_000 }));
    },
  };
}

afterEach(cleanup);

test('the chat shows what came before it was opened, and nothing of the last call', async () => {
  const { shell, open, write, sentAs, enterCall } = await setUp();
  write('Hello');
  write({ odd: true });
  await open('Chat');
  expect(screen.getByRole('log').textContent).toMatch(
    /^Hello\d\d:\d\d:\d\d - Unregistered User \(123 456 789\)$/,
  );

  const input = screen.getByRole('textbox');
  fireEvent.submit(input);
  fireEvent.change(input, { target: { value: 'Hi' } });
  fireEvent.submit(input);
  expect(sentAs('callControl:callMessage')).toMatchObject([{ module: 'chat', body: { chatMessage: 'Hi' } }]);

  act(() => shell.callControl.hangUp());
  await enterCall('c2');
  await open('Chat');
  expect(screen.queryByText('Hello')).toBeNull();
});

test('glasses show a message for as long as it takes to read', async () => {
  const { write, said } = await setUp({ platform: { vuzix: true } });
  write('Hello');
  expect(said).toHaveBeenCalledWith({ text: 'Hello', delay: 3000 });
  expect([29, 30, 99, 100].map((length) => readingTime('x'.repeat(length)))).toEqual([
    3000, 4000, 10_000, 13_000,
  ]);
});

test('an expert sees who waits and lets them in; the call’s end empties the list', async () => {
  const { shell, open, receive, sentAs, enterCall } = await setUp();
  expect(sentAs('scheduling:get-invitations')).toEqual([{ from: me, callID: 'c1' }]);
  receive('scheduling:invitations', [robin, null]);
  await open('Participants');
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual([
    expect.stringMatching(/^RORobin7/),
    `EE${me.name}${me.id}`,
    '12Unregistered user123 456 789',
  ]);
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Accept' })));
  expect(sentAs('scheduling:invite-response')).toEqual([
    { from: me, email: '7', callID: 'c1', isAllowedToJoin: true },
  ]);
  expect(screen.queryByRole('button', { name: 'Accept' })).toBeNull();

  act(() => shell.callControl.hangUp());
  await enterCall('c2');
  await open('Participants');
  expect(screen.queryByText('Robin')).toBeNull();
});

test('who waits without a name is a guest in the expert’s language', async () => {
  const { open, receive } = await setUp();
  receive('scheduling:invitations', [{ ...guest, email: guest.id, inviteID: 'i1' }]);
  await open('Participants');
  expect(screen.getAllByRole('listitem')[0]?.textContent).toMatch(/^12Unregistered user123 456 789/);
});

test('a technician sees the members only', async () => {
  const { open, receive, show } = await setUp({ user: { role: 'technician' } });
  receive('scheduling:invitations', [robin]);
  await open('Participants');
  expect(screen.getAllByRole('listitem')).toHaveLength(2);
  expect(show(<NoxaParticipants />).container.textContent).toContain(`${me.name} (${me.id})`);
});
