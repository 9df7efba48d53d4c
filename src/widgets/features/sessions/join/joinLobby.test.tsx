// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';

import { NO_MICROPHONE_ID } from '../../../../protocol/bridge.ts';
import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../../conference/conferenceSlice.ts';
import plugin from '../plugin.ts';
import JoinCall from './JoinCall.tsx';
import { JoinLobby } from './JoinLobby.tsx';
import { joinSlice, type InvitedCall, type JoinRequest } from './joinSlice.ts';

afterEach(cleanup);

/** Opens the lobby anew, as after a look at another page or when the phone has closed this one. */
function openLobby(callID: string, facts: Partial<InvitedCall> = {}, request: JoinRequest = 'none') {
  cleanup();
  const { widgets } = startWidgets(plugin);
  widgets.widgetsStore.dispatch(joinSlice.action('JOIN_REQUEST', request));
  const call = { callID, startDate: new Date().toISOString(), ...facts } as InvitedCall;
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <JoinLobby call={call} inviteID="i" now={Date.now()} />
      </Provider>
    </WidgetsContext>,
  );
  return widgets;
}

test('a guest who comes before anybody can let them in writes their name once for a call', () => {
  const nameFor = (callID: string) => {
    openLobby(callID);
    return screen.getByRole<HTMLInputElement>('textbox');
  };
  fireEvent.change(nameFor('c'), { target: { value: 'Mary Ann ' } });
  expect(['c', 'another', 'c'].map((callID) => nameFor(callID).value)).toEqual([
    'Mary Ann ',
    '',
    'Mary Ann ',
  ]);
});

test('a microphone that comes later is off until it is switched on', () => {
  const { widgetsStore, settingsActions } = openLobby('c');
  widgetsStore.dispatch(settingsActions.saveMediaPreferences({ isAudioMuted: false }));
  for (const deviceId of [NO_MICROPHONE_ID, 'headset']) {
    const selectedMicrophone = { deviceId, label: deviceId };
    act(() => widgetsStore.dispatch(settingsActions.changeSelectedDevices({ selectedMicrophone })));
    expect(widgetsStore.getState().settings.mediaPreferences.isAudioMuted).toBe(true);
  }
});

test.each([
  ['somebody can let them in', true, -1, /request has been sent/],
  ['nobody is left who can', false, -1, /^Nobody is there/],
  ['nobody is left who can, and the call is still to open', false, 1, /^You can join from/],
])('whoever waits reads whether %s', async (_, canAnswerJoinRequests, hours, text) => {
  const [unlockDate, targetEndDate] = [hours, 2].map((time) =>
    new Date(Date.now() + time * 3_600_000).toISOString(),
  );
  const joinInformation = { canAnswerJoinRequests, hasEnded: false };
  const facts = { unlockDate, targetEndDate, joinInformation, isActive: true };
  const { translationService } = openLobby('c', facts, 'asking');
  await act(() => translationService.dynamicallyImportTranslations('en'));
  const told = screen.getAllByRole('status').map(({ textContent }) => textContent);
  expect(told).toEqual(['The conference is active now.', expect.stringMatching(text)]);
});

test('the link of a call, pressed again, looks for the call again after an end, but leaves a lobby alone', async () => {
  const { widgets, shell } = startWidgets(plugin);
  const call = { callID: 'c', type: 'base', joinInformation: { hasEnded: false } } as InvitedCall;
  const answer = vi.spyOn(widgets.restClient, 'call').mockRejectedValue(new RequestError(404));
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <JoinCall params={{ callID: 'c', inviteID: 'i' }} query={new URLSearchParams()} />
      </Provider>
    </WidgetsContext>,
  );
  const { getState } = widgets.widgetsStore;
  await vi.waitFor(() => expect(joinSlice.of(getState()).error?.status).toBe(404));
  answer.mockResolvedValue(call);
  const pressLink = () => act(async () => shell.send('route', '/join/c/i'));
  await pressLink();
  await vi.waitFor(() => expect(joinSlice.of(getState()).call?.callID).toBe('c'));
  answer.mockClear();
  await pressLink();
  expect(answer).not.toHaveBeenCalled();
});

test('who is rung while they stand before a call that is over comes into the new one', async () => {
  const { widgets, shell } = startWidgets(plugin);
  vi.spyOn(widgets.restClient, 'call').mockRejectedValue(new RequestError(404));
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <JoinCall params={{ callID: 'over' }} query={new URLSearchParams()} />
      </Provider>
    </WidgetsContext>,
  );
  const { getState } = widgets.widgetsStore;
  await vi.waitFor(() => expect(joinSlice.of(getState()).error?.status).toBe(404));
  // The call's page takes the frame over.
  shell.send('conference-information', { callID: 'new' });
  shell.send('route', '/conference');
  expect(conferenceSlice.of(getState()).call.callID).toBe('new');
});
