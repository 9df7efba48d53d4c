// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useContext } from 'react';
import { Provider } from 'react-redux';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { ScheduledCallRequest } from '../../../../protocol/sessions.ts';
import { RunningUploadsContext } from '../../../../ui/files/runningUploads.ts';
import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import { createEditor } from './editor.ts';
import { editorSlice } from './editorSlice.ts';
import { ParticipantChooser } from './Participants.tsx';
import ScheduledCallEditor from './ScheduledCallEditor.tsx';

const picture = vi.hoisted(() => ({ arrive: (_hasArrived: boolean) => {} }));

// The real fields need a browser.
vi.mock('./CallFields.tsx', () => ({
  CallFields() {
    const uploads = useContext(RunningUploadsContext);
    const upload = () => new Promise<boolean>((resolve) => (picture.arrive = resolve));
    return <button onClick={() => uploads?.run(upload)}>Picture</button>;
  },
}));

test.each([
  ['a call that waits for its picture is made with it', true, '', true],
  ['no call is made without its picture', false, '', false],
  [
    'what somebody has gone on to write for another call is not made with the picture of the first',
    true,
    'c2',
    false,
  ],
])('%s', async (_, hasArrived, openCallID, becomesCall) => {
  onTestFinished(cleanup);
  const { widgets } = startWidgets();
  const call = vi.spyOn(widgets.restClient, 'call').mockResolvedValue([]);
  const editorOf = (id?: string) => (
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <ScheduledCallEditor params={id ? { id } : {}} query={new URLSearchParams()} />
      </Provider>
    </WidgetsContext>
  );
  const { rerender } = render(editorOf());
  fireEvent.click(await screen.findByText('Picture'));
  const { dispatch } = widgets.widgetsStore;
  const fill = () =>
    act(() => {
      dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Pump'));
      const jane = { data: { email: 'jane@example.org' } };
      dispatch(editorSlice.action('SCHEDULING/PARTICIPANTS_CHANGED', jane));
    });
  fill();
  const isMade = () => call.mock.calls.some(([name]) => name === 'POST /api/callControl-scheduling');
  await act(async () => fireEvent.click(screen.getByRole('button', { name: /editorActions.add/ })));
  expect(isMade()).toBe(false);
  if (openCallID) {
    rerender(editorOf(openCallID));
    await act(async () => {});
    fill();
  }
  await act(async () => picture.arrive(hasArrived));
  expect(isMade()).toBe(becomesCall);
});

test('back from a reload, whoever got no answer finds the call that was made in the list', async () => {
  onTestFinished(cleanup);
  const { shell, widgets } = startWidgets();
  shell.send('route', '/scheduling/create');
  let calls: object[] = [];
  vi.spyOn(widgets.restClient, 'call').mockImplementation(async (name: string, options?: object) => {
    if (name === 'GET /api/callControl-scheduling') return calls;
    if (!name.startsWith('POST')) return [];
    const { body } = options as { body: ScheduledCallRequest };
    const dateOf = (time: number) => new Date(time).toISOString();
    const dates = { startDate: dateOf(body.startDate), targetEndDate: dateOf(body.targetEndDate) };
    calls = [{ ...body, ...dates, callID: 'c', owner: {} }];
    return new Promise(() => {});
  });
  const { dispatch } = widgets.widgetsStore;
  const show = () =>
    act(async () => {
      render(
        <WidgetsContext value={widgets}>
          <Provider store={widgets.widgetsStore}>
            <ScheduledCallEditor params={{}} query={new URLSearchParams()} />
          </Provider>
        </WidgetsContext>,
      );
    });
  await show();
  act(() => {
    dispatch(editorSlice.action('SCHEDULING/TITLE_CHANGED', 'Pump'));
    const jane = { data: { email: 'jane@example.org' } };
    dispatch(editorSlice.action('SCHEDULING/PARTICIPANTS_CHANGED', jane));
  });
  await act(async () => fireEvent.click(screen.getByRole('button', { name: /editorActions.add/ })));
  cleanup();
  await show();
  await vi.waitFor(() => expect(widgets.router.path.get()).toBe('/scheduling/'));
});

test('all contacts are one stop of the Tab key, the one where the arrows have led', async () => {
  onTestFinished(cleanup);
  const { widgets } = startWidgets();
  const people = ['Ada', 'Ben', 'Cleo'].map((name) => ({ name, email: `${name}@example.com` }));
  const contacts = [{ rowHeader: 'A' }, people[0], { rowHeader: 'B' }, ...people.slice(1)];
  vi.spyOn(widgets.restClient, 'call').mockResolvedValue(contacts);
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <ParticipantChooser />
      </Provider>
    </WidgetsContext>,
  );
  await act(() => widgets.service(createEditor).requestContacts({ contactsMode: 'AZ' }));
  const nameOf = (box: Element | null) => box?.getAttribute('aria-label');
  const stops = () =>
    screen
      .getAllByRole('checkbox')
      .filter(({ tabIndex }) => tabIndex >= 0)
      .map(nameOf);
  expect(stops()).toEqual(['Ada']);
  act(() => screen.getByRole('checkbox', { name: 'Ada' }).focus());
  fireEvent.keyDown(document.activeElement!, { key: 'ArrowDown' });
  expect([stops(), nameOf(document.activeElement)]).toEqual([['Ben'], 'Ben']);
});
