// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { UserRecord } from '../../../../protocol/user.ts';
import { startWidgets } from '../../../app/testing.ts';
import { meSlice } from '../../../app/user/userSlice.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import plugin from '../plugin.ts';
import ProvideServiceForm from './ProvideServiceForm.tsx';
import RemoteService from './RemoteService.tsx';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

function openForm(handedOver: object = {}, query = '') {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  onTestFinished(cleanup);
  const { widgets, server, shell, handOver } = startWidgets(plugin);
  vi.spyOn(widgets.restClient, 'call').mockRejectedValue(new Error('No server'));
  handOver(handedOver);
  const show = (shown = query, serviceId = '', servicePassword = '') =>
    render(
      <WidgetsContext value={widgets}>
        <Provider store={widgets.widgetsStore}>
          <ProvideServiceForm params={{ serviceId, servicePassword }} query={new URLSearchParams(shown)} />
        </Provider>
      </WidgetsContext>,
    );
  const { unmount } = show();
  const { dispatch, getState } = widgets.widgetsStore;
  return {
    widgets,
    server,
    shell,
    unmount,
    show,
    title: () => remoteServiceSlice.of(getState()).callInformation.title,
    write: (title: string) =>
      act(() => dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_CALL_INFORMATION_TITLE', title))),
  };
}

async function typeNumber() {
  openForm();
  const [number, password] = screen.getAllByRole<HTMLInputElement>('textbox');
  await userEvent.type(number!, '123456789');
  return { number, password };
}

// The first test, since the alert's code loads only once.
test.each([
  ['before the line and the alert are there', false],
  ['just before the other tab is opened', true],
])('Enter that comes %s is answered, too', async (_, isConnected) => {
  onTestFinished(cleanup);
  const { widgets, server, shell, handOver } = startWidgets(plugin);
  handOver();
  const user = { _id: 'erik', role: 'expert' } as UserRecord;
  widgets.widgetsStore.dispatch(meSlice.action('USER/RESPONSE_USER', { user }));
  const optional = { PROVIDE_SERVICE: { isEnabled: true, hasToBeRole: ['expert'] } };
  shell.send('features-init', { featureList: { enabled: {}, optional } });
  Object.defineProperty(widgets.socketService, 'isConnected', { value: isConnected });
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <RemoteService provide params={{}} query={new URLSearchParams()} />
      </Provider>
    </WidgetsContext>,
  );
  const [number, password] = await screen.findAllByRole('textbox');
  fireEvent.change(number!, { target: { value: '987654321' } });
  fireEvent.change(password!, { target: { value: '12345' } });
  fireEvent.submit(password!);
  if (isConnected) {
    fireEvent.click(screen.getAllByRole('tab')[0]!);
    act(() => server.send('callControl:wrongCombination'));
  }
  expect(await screen.findByRole('dialog')).toBeTruthy();
});

test.each([
  ['a habitual Tab after the number stays there', '{Tab}12345', '12345'],
  ['the Tab after the password leads on', '12345{Tab}9', '12345'],
])('the last digit of the number leads to the password, and %s', async (_, keys, typed) => {
  const { password } = await typeNumber();
  await userEvent.keyboard(keys);
  expect(password?.value.replaceAll(' ', '')).toBe(typed);
});

test('Shift and Tab lead back to a mistyped number at once', async () => {
  const { number } = await typeNumber();
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(number);
});

test("whoever comes by the customer's link only presses Enter", () => {
  const form = openForm();
  form.unmount();
  form.show('', '123456789', '12345');
  const [, password] = screen.getAllByRole<HTMLInputElement>('textbox');
  expect([password!.value.replaceAll(' ', ''), document.activeElement]).toEqual(['12345', password]);
});

test("what was written over a link's notes stays during a look at the other tab", () => {
  const { show, title, unmount, write } = openForm({}, `refdata=${JSON.stringify({ title: 'Pump' })}`);
  expect(title()).toBe('Pump');
  write('Pump leaks');
  unmount();
  show();
  expect(title()).toBe('Pump leaks');
});

test('notes outlive their page with the number for which they are meant, until their session begins', () => {
  const { unmount, widgets, write } = openForm();
  const { dispatch } = widgets.widgetsStore;
  const { action, of } = remoteServiceSlice;
  act(() => dispatch(action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', '123456789')));
  write('Pump leaks');
  unmount();
  const later = openForm({ keptWork: widgets.keptWork });
  const { provideInformation, customer } = of(later.widgets.widgetsStore.getState());
  expect([later.title(), provideInformation.servicenumber, customer]).toEqual([
    'Pump leaks',
    '123456789',
    '123456789',
  ]);
  act(() => later.server.send('callControl:CALLSTARTED'));
  expect(widgets.keptWork.names()).toEqual([]);
});

test.each([
  ['behind', 11],
  ['amid', 5],
])("the next customer's number, typed %s the last one, takes its place", async (_, initialSelectionStart) => {
  const { unmount, widgets, write } = openForm();
  await userEvent.type(screen.getAllByRole('textbox')[0]!, '12345678911111');
  write('Pump leaks');
  unmount();
  const next = openForm({ keptWork: widgets.keptWork });
  const [number, password] = screen.getAllByRole<HTMLInputElement>('textbox');
  await userEvent.type(number!, '98765432122222', { initialSelectionStart });
  expect([number!.value, password!.value, next.title()]).toEqual(['987 654 321', '222 22', '']);
});

test.each([
  ['a corrected digit keeps', '123456780', 'Pump leaks', 1],
  ['a digit that was left out before keeps', '120345678', 'Pump leaks', 1],
  ["another customer's number drops", '987654321', '', 0],
])('%s notes and guests, also one who was only typed', async (_, number, title, guests) => {
  const form = openForm();
  const { dispatch, getState } = form.widgets.widgetsStore;
  const { action, of } = remoteServiceSlice;
  const [field] = screen.getAllByRole<HTMLInputElement>('textbox');
  await userEvent.type(field!, '123456789');
  form.write('Pump leaks');
  act(() => {
    dispatch(action('REMOTE_SERVICE/SET_INVITATIONS', [{ type: 'email', value: 'jane@example.org' }]));
    dispatch(action('REMOTE_SERVICE/SET_PENDING', { invitation: 'joe@example.org' }));
  });
  await userEvent.clear(field!);
  await userEvent.type(field!, number);
  expect(form.title()).toBe(title);
  expect(of(getState()).invitations).toHaveLength(guests);
  expect(of(getState()).pending.invitation).toBe(guests ? 'joe@example.org' : '');
});

test("the next link's notes take the place of the last one's, also when they say the same", () => {
  const notes = (title: string) => `refdata=${JSON.stringify({ title })}`;
  const form = openForm({}, notes('Pump'));
  form.show(notes('Crane'), '123456789');
  expect(form.title()).toBe('Crane');
  form.show(notes('Crane'), '987654321');
  expect(form.title()).toBe('Crane');
});

test("another customer's number, typed over that of a link, stays during a look at the other tab", () => {
  const { show, title, widgets, write } = openForm();
  const { dispatch, getState } = widgets.widgetsStore;
  const { action, of } = remoteServiceSlice;
  const { unmount } = show('', '123456789');
  act(() => dispatch(action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', '987654321')));
  write('Pump leaks');
  unmount();
  show('', '123456789');
  expect([of(getState()).provideInformation.servicenumber, title()]).toEqual(['987654321', 'Pump leaks']);
});

test('what was typed is kept for after a call, and a sign-out leaves none of it to the next person', () => {
  const kept = new Map<string, object>();
  const bookmarks = { find: () => undefined, keep: (name: string, left: object) => kept.set(name, left) };
  const { shell, write } = openForm({ bookmarks });
  write('Pump leaks');
  expect(JSON.stringify([...kept.values()])).toContain('Pump leaks');
  kept.clear();
  shell.send('auth:reset');
  expect(kept.size).toBe(0);
});

test.each([
  ['opens', undefined, '/join/new/all'],
  ['leaves the screen to a call that was accepted meanwhile', '/conference', '/conference'],
])('a session that was created without a number %s', async (_, meanwhile, shown) => {
  const { shell, widgets } = openForm();
  let answer = (_call: object) => {};
  vi.spyOn(widgets.restClient, 'call').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await userEvent.click(screen.getAllByRole('button').at(-1)!);
  if (meanwhile) shell.send('route', meanwhile);
  await act(async () => answer({ callID: 'new', defaultInvitationID: 'all' }));
  expect(widgets.router.path.get()).toBe(shown);
});
