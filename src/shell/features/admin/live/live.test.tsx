// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { DialogHost } from '../../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../../testing.tsx';
import Developer from '../developer/Developer.tsx';
import Calls from './Calls.tsx';
import Messages from './Messages.tsx';
import Reports from './Reports.tsx';

afterEach(cleanup);

const administrator = { role: 'expert', hasAdminPrivileges: true } as const;

test('a call that the server will not end stays in the list, and it says so', async () => {
  const { show, said } = await testShell({
    user: administrator,
    answers: {
      'GET /api/callControl/activeCalls': { c1: { participants: [{ id: 'a' }, { id: 'b' }] } },
      'DELETE /api/callControl/c1': 500,
    },
  });
  show(
    <>
      <Calls />
      <DialogHost />
    </>,
  );
  await screen.findByText(/a, b/);
  fireEvent.click(screen.getByRole('button', { name: /endCall.*c1/ }));
  const confirm = await screen.findByRole(
    'button',
    { name: 'admin.calls.button.endCall' },
    { timeout: 20_000 },
  );
  await act(async () => fireEvent.click(confirm));
  expect(said).toHaveBeenCalledWith(expect.objectContaining({ type: 'error' }));
  expect(screen.getByText(/a, b/)).toBeTruthy();
});

test('a word to everybody is there when its view comes back; once erased it is no unfinished work', async () => {
  const { shell, show } = await testShell({ user: administrator });
  const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');
  const view = show(<Messages />);
  fireEvent.change(field(), { target: { value: 'Down at noon' } });
  view.unmount();
  show(<Messages />);
  expect(field().value).toBe('Down at noon');
  act(() => field().focus());
  expect(field().selectionStart).toBe(0);
  field().setSelectionRange(12, 12);
  // Another window was in front.
  fireEvent.blur(field());
  fireEvent.focus(field());
  expect(field().selectionStart).toBe(12);
  fireEvent.change(field(), { target: { value: '' } });
  expect(await shell.keptWork.isEmpty()).toBe(true);
});

test('a report of any shape is listed, and opens', async () => {
  const odd = { _id: 'r1', date: 'yesterday', user: { name: 'x' }, jsLog: [{ a: 1 }, 'line'], versions: 7 };
  const { show } = await testShell({
    user: administrator,
    answers: {
      'GET /api/problemreports': [odd, { _id: 'r2', date: '2024-04-05T10:00:00Z', user: '12 - a' }],
    },
  });
  show(
    <>
      <Reports />
      <DialogHost />
    </>,
  );
  await screen.findByText('12 - a |');
  fireEvent.click(screen.getByRole('button', { name: 'yesterday' }));
  await screen.findByText('line', {}, { timeout: 20_000 });
});

test('each client in development mode has a console with its own lines, at least the latest 5,000', async () => {
  const { show, sent, receive } = await testShell({ user: administrator });
  show(
    <>
      <Developer />
      <DialogHost />
    </>,
  );
  expect(sent.map(([event]) => event)).toContain('development:register');
  const write = (id: string, line: string) =>
    receive('development:log', {
      from: { id },
      body: { time: new Date(), type: 'warn', lines: [line, '!'] },
    });
  await act(async () => {
    receive('development:log', { body: {} });
    receive('development:log', { from: { id: '1' } });
    for (let place = 0; place < 6000; place++) write('900000000', `line ${place}`);
    write('123456789', 'other');
  });
  await screen.findByRole('button', { name: '123456789' });
  const senders = screen.getAllByRole('button');
  expect(senders.map(({ textContent }) => textContent)).toEqual(['123456789', '900000000']);

  fireEvent.click(senders[1]!);
  await screen.findByText(/line 5999 !/, {}, { timeout: 20_000 });
  expect(screen.queryByText(/line 899 /)).toBeNull();
  expect(screen.getByText(/line 1000 /).className).toBe('is-warn');
  expect(screen.queryByText(/other/)).toBeNull();
});
