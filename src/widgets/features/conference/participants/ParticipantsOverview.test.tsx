// @vitest-environment happy-dom
import { act, fireEvent, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';

import type { Participant } from '../../../../protocol/conference.ts';
import { createKeyFocus } from '../../../../ui/keyFocus.ts';
import { connected, member, showPart, towards } from '../controls/testing.tsx';
import ParticipantsOverview from './ParticipantsOverview.tsx';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const others = towards('regular', 'restricted');
const helper = member('Eve', { skills: { join_response: others } });
const moderator = member('Eve', {
  skills: {
    join_response: others,
    moderate_participant_role: others,
    kick: others,
    request_remoteaccess: others,
  },
});
const carl = member('Carl');
const busyCall = {
  waitingArea: { isActive: true, participants: [member('Will')] },
  absentArea: { isActive: true, participants: [member('Dora')] },
};

const press = (name: string | RegExp, role = 'button') => userEvent.click(screen.getByRole(role, { name }));
const rowOf = (name: string) => screen.getByText(name).closest('li')!;
const sections = () =>
  screen.getAllByRole('heading').map((heading) => heading.querySelector('span')?.textContent);

it('shows who waits and who has left only to a moderator, who can answer and call again', async () => {
  const { update, sent } = await showPart(<ParticipantsOverview />, {
    ...busyCall,
    ...connected(helper, carl),
  });
  expect(sections()).toEqual(['Connected participants (2)']);

  update(connected(moderator, carl));
  expect(sections()).toEqual([
    'Waiting Area (1)',
    'Connected participants (2)',
    'Disconnected participants (1)',
  ]);
  await press('Accept users automatically', 'switch');
  await press('Deny access');
  await press(/Disconnected/);
  await press('Call again');
  expect(sent()).toEqual([
    ['join_auto_allow', 'me', { isAllowedToAutoJoin: true }],
    ['join_response', 'will', { isAllowedToJoin: false }],
    ['reinvite', 'me', { id: 'dora' }],
  ]);
  update({ absentArea: { isActive: true, participants: [member('Dora', { calledAgain: 'ringing' })] } });
  await press('Call again');
  expect([sent(), screen.getByText('Calling …')]).toEqual([[], expect.anything()]);
  expect(screen.getByRole('switch', { checked: false })).toBeTruthy();
});

it.each([
  [600, 151, [true]],
  [600, -151, [false]],
  [600, 150, []],
  [601, 200, []],
])('in a window of %i px, a drag by %i px of 300 answers %j', async (width, distance, answers) => {
  vi.stubGlobal('innerWidth', width);
  const { sent } = await showPart(<ParticipantsOverview />, { ...busyCall, ...connected(moderator) });
  const name = screen.getByText('Will');
  Object.defineProperty(rowOf('Will').firstElementChild, 'clientWidth', { value: 300 });
  fireEvent.pointerDown(name, { clientX: 200, buttons: 1 });
  fireEvent.pointerMove(name, { clientX: 200 + distance, buttons: 1 });
  fireEvent.pointerUp(name);
  expect(sent()).toEqual(answers.map((isAllowedToJoin) => ['join_response', 'will', { isAllowedToJoin }]));
});

it('shows a lost connection only when it lasts, and a time-out at once', async () => {
  const session = { ...carl.live.audio, isConnected: true, receive: true };
  const online = member('Carl  de la Cruz', { live: { ...carl.live, audio: session, video: session } });
  const offline = { ...online, live: carl.live };
  const { update } = await showPart(<ParticipantsOverview />, connected(online));
  vi.useFakeTimers();
  const iconAfter = (state: Participant, time: number) => {
    update(connected(state));
    act(() => void vi.advanceTimersByTime(time));
    return screen.getByRole('figure').textContent;
  };
  expect(iconAfter(offline, 1000)).toBe('Cdl');
  expect(iconAfter(online, 1000)).toBe('Cdl');
  expect(iconAfter(offline, 1500)).toBe('wifi_off');
  expect(iconAfter({ ...online, isTimedOut: true }, 0)).toBe('timer_off');
});

it('calls a regular member a referent in a training', async () => {
  const referent = member('Carl', { skills: { skin_referent: [] } });
  const { update } = await showPart(<ParticipantsOverview />, connected(referent));
  await press(/^Profile icon/);
  expect([screen.queryByText('R'), screen.getByText('Participant')]).toEqual([null, expect.anything()]);
  update({ type: 'training' });
  expect(screen.getAllByText(/^(R|Referent)$/)).toHaveLength(2);
});

it('removes a member only after a yes', async () => {
  const { sent } = await showPart(<ParticipantsOverview />, connected(moderator, carl));
  await press('More actions');
  await press('Remove participant', 'menuitem');
  await press('No');
  expect(sent()).toEqual([]);

  await userEvent.click(await screen.findByRole('menuitem', { name: 'Remove participant' }));
  await press('Yes');
  expect(sent()).toEqual([['kick', ['carl'], { ids: ['carl'] }]]);
});

it('on glasses, the keys begin at "No" when a member would be removed', async () => {
  const keys = createKeyFocus({ isActive: () => true });
  onTestFinished(keys.stop);
  const kit = { isVuzix: true, updateKeyFocus: keys.update };
  await showPart(<ParticipantsOverview />, connected(moderator, carl), kit);
  await press('More actions');
  await press('Remove participant', 'menuitem');
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('No'));
});

it("opens another's devices with their consent, and drops choices that a newer answer overtakes", async () => {
  const { sent, deliver } = await showPart(<ParticipantsOverview />, connected(moderator, carl));
  const openSettings = async () => {
    await userEvent.click(await within(rowOf('Carl')).findByRole('button', { name: 'More actions' }));
    await press('Connection settings', 'menuitem');
  };
  const choice = (name: string) => screen.getByRole<HTMLSelectElement>('combobox', { name });
  await openSettings();
  expect([choice('Microphone').disabled, choice('Connection quality').value]).toEqual([true, '']);
  deliver('response_remotequality', { originId: 'carl', qualityType: 'LTE' });
  await userEvent.selectOptions(choice('Connection quality'), 'GPRS');
  await press('Request permissions');

  const audio = ['a', 'b'].map((deviceId) => ({ deviceId, label: `<i>${deviceId}`, kind: 'audioinput' }));
  const data = { audio, selectedAudio: audio[0], connectionQuality: 'LTE' };
  deliver('response_remoteaccess', { originId: 'carl', isAllowedToAccess: true, data });
  await userEvent.selectOptions(choice('Microphone'), screen.getByText('<i>b'));
  await press('Apply');
  await openSettings();
  expect(sent()).toEqual([
    ['request_remotequality', ['carl'], {}],
    ['request_remoteaccess', ['carl'], {}],
    ['change_device', 'carl', { type: 'audio', content: 'microphone', deviceId: 'b', label: '<i>b' }],
    ['request_remoteaccess', ['carl'], {}],
  ]);
});
