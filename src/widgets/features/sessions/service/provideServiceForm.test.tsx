// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { ServiceInvitation } from '../../../../protocol/calls.ts';
import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import plugin from '../plugin.ts';
import ProvideServiceForm from './ProvideServiceForm.tsx';
import { remoteServiceSlice } from './remoteServiceSlice.ts';
import { createServiceSessions } from './serviceSessions.ts';
import { KEPT_NOTES, type KeptNotes } from './useNotes.ts';

function openForm(handedOver: object = {}, query = '') {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  onTestFinished(cleanup);
  const { widgets, server, shell, handOver } = startWidgets(plugin);
  vi.spyOn(widgets.restClient, 'call').mockRejectedValue(new Error('No server'));
  handOver(handedOver);
  const show = () =>
    render(
      <WidgetsContext value={widgets}>
        <Provider store={widgets.widgetsStore}>
          <ProvideServiceForm params={{}} query={new URLSearchParams(query)} />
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

const link = (title: string) => `refdata=${JSON.stringify({ title })}`;

test.each([
  ['come back with their page', '', '', 'Pump leaks'],
  ['come back over what their link had brought', link('Pump'), link('Pump'), 'Pump leaks'],
  ['give way to those of another link', link('Pump'), link('Crane'), 'Crane'],
])('notes %s', (_, first, next, title) => {
  const form = openForm({}, first);
  form.write('Pump leaks');
  form.unmount();
  expect(openForm({ keptWork: form.widgets.keptWork }, next).title()).toBe(title);
});

const JANE: ServiceInvitation = { type: 'email', value: 'jane@example.org' };

/** Opens the form with a title and somebody invited, and a session that was asked for. */
function openWaiting() {
  const form = openForm();
  const { keptWork, service, widgetsStore } = form.widgets;
  const { dispatch, getState } = widgetsStore;
  form.write('Pump leaks');
  act(() => dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_INVITATIONS', [JANE])));
  act(() => dispatch(service(createServiceSessions).provideServiceConnect()));
  return {
    ...form,
    invited: () => remoteServiceSlice.of(getState()).invitations,
    kept: () => keptWork.find<KeptNotes>(KEPT_NOTES),
  };
}

test('who was invited is not kept for another session while nobody knows whether theirs began', () => {
  const { kept, server } = openWaiting();
  expect(kept()).toMatchObject({ callInformation: { title: 'Pump leaks' }, invitations: [] });
  act(() => server.send('callControl:wrongCombination'));
  expect(kept()).toMatchObject({ invitations: [JANE] });
});

test('who was invited still is after a look at the other tab, though the session was refused meanwhile', () => {
  const { invited, server, show, unmount } = openWaiting();
  unmount();
  server.send('callControl:wrongCombination');
  show();
  expect(invited()).toEqual([JANE]);
});

test('notes are gone once their session begins', () => {
  const { widgets, server, write } = openForm();
  const { keptWork, service, widgetsStore } = widgets;
  write('Pump leaks');
  // Somebody enters the number of this client.
  server.send('callControl:serviceSessionRequested');
  expect(keptWork.names()).toHaveLength(1);
  act(() => widgetsStore.dispatch(service(createServiceSessions).provideServiceConnect()));
  act(() => server.send('callControl:serviceSessionRequested'));
  expect(keptWork.names()).toEqual([]);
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
