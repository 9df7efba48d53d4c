// @vitest-environment happy-dom
import { act, fireEvent, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { soundAwaitsPress } from '../../../../media/playMedia.ts';
import type {
  ConferenceState,
  HistoryEntry,
  Participant,
  SessionState,
} from '../../../../protocol/conference.ts';
import type { UserRecord } from '../../../../protocol/user.ts';
import { state } from '../../../../shared/state.ts';
import { meSlice } from '../../../app/user/userSlice.ts';
import { initialConference } from '../conferenceSlice.ts';
import { connected, member, showPart, towards } from '../controls/testing.tsx';
import { calculateMaxButtonsToDisplay, layOut } from '../toolbar/layOut.ts';
import { ConferenceDrawer } from './ConferenceDrawer.tsx';
import { ConferenceOverlay } from './ConferenceOverlay.tsx';
import type { DrawerEntry } from './drawerEntries.ts';
import { hintFor, noteFor } from './hints.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

const { live } = member('Eve');
const watching = { ...live.video, receive: true, isConnected: true };
const withVideo = (name: string, video: Partial<SessionState>, change: Partial<Participant> = {}) =>
  member(name, { live: { ...live, video: { ...watching, ...video } }, ...change });
const inAr = (name: string, video: Partial<SessionState> = {}) =>
  member(name, {
    live: { ...live, video: { ...live.video, ...video }, features: [{ name: 'ar', mode: 'interactive' }] },
  });
const skilled = (...names: string[]) => ({
  skills: Object.fromEntries(names.map((name) => [name, towards('me')])),
});
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

it.each([
  ['alone', [member('Eve', skilled('invite'))], true, 'no-participants.invite-text'],
  ['alone as a guest', [member('Eve', skilled('invite'))], false, 'no-participants.no-actions.text'],
  ['without a sender', [member('Eve', skilled('claim_session')), member('Carl')], true, 'no-sender.text'],
  ['without the right to send', [member('Eve'), member('Carl')], true, 'no-sender.no-actions.text'],
  [
    'before the picture arrives',
    [member('Eve'), withVideo('Carl', { send: true })],
    true,
    'picture.connecting',
  ],
  [
    'without a camera',
    [withVideo('Eve', {}), withVideo('Carl', { send: true, muted: true })],
    true,
    'picture.paused',
  ],
  [
    'cut off from the server',
    [withVideo('Eve', { isDecoupled: true }), withVideo('Carl', { send: true })],
    true,
    'picture.paused',
  ],
  [
    'while the sender has no connection',
    [withVideo('Eve', {}), withVideo('Carl', { send: true, isConnected: false })],
    true,
    'picture.connecting',
  ],
  ['waiting for a picture of AR', [inAr('Eve'), inAr('Carl', { send: true })], true, 'picture.connecting'],
  ['nothing over the own AR view', [inAr('Eve', { send: true })], true, undefined],
  ['nothing over a picture', [withVideo('Eve', { send: true })], true, undefined],
])('tells on the stage: %s', (_, participants, isSignedIn, text) => {
  const call = { ...initialConference.call, version: 1, ...connected(...participants) };
  const hint = hintFor({ ...initialConference, call, currentParticipant: participants[0]! }, isSignedIn);
  expect(hint?.text).toBe(text && `conference.${text}`);
});

const lostSender = { ...withVideo('Carl', { send: true }), isTimedOut: true };

it.each([
  ['alone before the own picture', [withVideo('Eve', { send: true })], 'no-participants.no-actions.text'],
  ['before a picture whose sender is cut off', [withVideo('Eve', {}), lostSender], 'picture.lost'],
  ['seen by somebody who is cut off', [withVideo('Eve', { send: true }), lostSender], undefined],
  ['before a picture', [withVideo('Eve', {}), withVideo('Carl', { send: true })], undefined],
])('says over the picture what it does not tell, %s', (_, participants, text) => {
  const call = { ...initialConference.call, version: 1, ...connected(...participants) };
  const note = noteFor({ ...initialConference, call, currentParticipant: participants[0]! });
  expect(note?.text).toBe(text && `conference.${text}`);
});

it.each([
  [299, false, 3, 3],
  [299, false, 4, 2],
  [300, false, 5, 3],
  [399, false, 6, 4],
  [400, false, 7, 5],
  [500, false, 10, 8],
  [299, true, 9, 9],
])('a bar of %i px (glasses: %s) with %i entries has %i buttons', (width, isOnGlasses, count, shown) => {
  const entries = Array.from({ length: count }, (_, place) => place);
  const { buttons, overflow } = layOut(entries, calculateMaxButtonsToDisplay(width, isOnGlasses));
  expect([buttons.length, [...buttons, ...overflow]]).toEqual([shown, entries]);
});

it('offers what the skills allow, and lets a spectator step into the 3D viewer', async () => {
  const { update, shell } = await showPart(
    <ConferenceOverlay />,
    connected(withVideo('Eve', {}, skilled('mute_session'))),
  );
  const bar = () =>
    within(document.querySelector<HTMLElement>('.bottom-center-menu')!)
      .getAllByRole<HTMLButtonElement>('button')
      .map((button) => `${button.getAttribute('aria-label')}${button.disabled ? ' (off)' : ''}`);
  expect(bar()).toEqual(['Mute', 'Hang up']);

  const features = [{ name: 'cad-viewer', mode: 'spectator' as const }];
  const watch = (...skills: string[]) => {
    const eve = withVideo('Eve', {}, skilled(...skills));
    update({ activeArea: { features, participants: [{ ...eve, live: { ...eve.live, features } }] } });
  };
  watch('mute_session');
  expect(bar()).toEqual(['Mute', 'Hang up']);
  watch('hand', 'mute_session', 'claim_session', 'feature');
  expect(bar()).toEqual(['Hand', 'Mute', 'Video (off)', 'join cad-viewer', 'Hang up']);
  await press('join cad-viewer');
  expect(shell.heard.at(-1)).toEqual({ eventName: 'feature:request-join-cad-viewer', content: {} });
});

it.each([
  ['expert', ['Invite participant', 'Copy conference link']],
  ['technician', ['Copy conference link']],
] as const)('whoever is alone is offered what the shell opens to them: %s', async (role, offers) => {
  const { shell, widgets } = await showPart(
    <ConferenceOverlay />,
    connected(member('Eve', skilled('invite'))),
  );
  const enabled = { INVITE: { isEnabled: true, hasToBeRole: ['expert'] } };
  const user: UserRecord = { _id: 'u1', name: 'Eve', email: 'eve', role };
  act(() => {
    shell.send('features-init', { featureList: { enabled, optional: {} } });
    widgets.widgetsStore.dispatch(meSlice.action('USER/RESPONSE_USER', { user }));
  });
  const hint = document.querySelector<HTMLElement>('.conference-hint-actions')!;
  const buttons = within(hint).getAllByRole('button');
  expect(buttons.map(({ lastChild }) => lastChild?.textContent)).toEqual(offers);
});

it('asks for a press while the browser keeps back the sound of the call', async () => {
  await showPart(<ConferenceOverlay />, connected(member('Eve'), member('Carl')));
  const asked = [true, false].map((isKeptBack) => {
    act(() => soundAwaitsPress.set(isKeptBack));
    return screen.queryByRole('button', { name: 'Turn audio on' }) !== null;
  });
  expect(asked).toEqual([true, false]);
});

it('first of all offers to share a picture where none is', async () => {
  await showPart(
    <ConferenceOverlay />,
    connected(member('Eve', skilled('claim_session', 'mute_session')), member('Carl')),
  );
  await userEvent.tab();
  expect(document.activeElement?.textContent).toContain('Claim video');
});

it('shows nobody’s camera for a press that was meant for the picture before', async () => {
  await showPart(<ConferenceOverlay />, connected(member('Eve', skilled('claim_session')), member('Carl')));
  const presses = () =>
    fireEvent.keyDown(screen.getByRole('button', { name: 'Claim video' }), { key: 'Enter' });
  expect(presses()).toBe(false);
  await vi.waitFor(() => expect(presses()).toBe(true));
});

it('a drawer whose code cannot be had without a line says so, and shows its content with the next', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const isLineUp = state(false);
  const Content = () => {
    if (!isLineUp.get()) throw new TypeError('Failed to fetch');
    return 'Here';
  };
  const entry: DrawerEntry = { id: 'chat', icon: 'chat', label: 'conference.chat', Content };
  const drawer = <ConferenceDrawer entry={entry} side={{ current: null }} onClose={() => {}} />;
  await showPart(drawer, {}, { isLineUp });
  screen.getByText('No connection. We are trying to reach the server again.');
  act(() => isLineUp.set(true));
  await screen.findByText('Here', {}, { timeout: 3000 });
});

describe('the link of the conference', () => {
  it.each([
    ['I1', true, 'https://help.example.com/join/C1/I1', 'Copied conference link'],
    ['', true, 'https://help.example.com/join/C1', 'Copied conference link'],
    ['', false, 'https://help.example.com/join/C1', 'The conference link could not be copied.'],
  ])('with the invitation "%s", when the browser copies: %s', async (inviteID, succeeds, link, notice) => {
    localStorage.setItem('ngStorage-credentials', JSON.stringify({ hostname: 'https://help.example.com' }));
    const copied: unknown[] = [];
    document.execCommand = () => copied.push(document.querySelector('textarea')?.value) > 0 && succeeds;
    const { widgets } = await showPart(<ConferenceOverlay />, {
      inviteID,
      ...connected(member('Eve', skilled('invite'))),
    });
    const user = { _id: 'u1', name: 'Eve', email: 'eve' } as UserRecord;
    act(() => void widgets.widgetsStore.dispatch(meSlice.action('USER/RESPONSE_USER', { user })));
    await press('Copy conference link');
    expect(screen.getByText(notice)).toBeTruthy();
    expect([copied, document.querySelector('textarea')]).toEqual([[link], null]);
  });
});

describe("the chat's button", () => {
  const historyOf = (...ids: string[]): Pick<ConferenceState, 'history'> => ({
    history: ids.map((id, place): HistoryEntry => ({
      id: `${place}`,
      user: { id, name: id },
      action: { name: 'chat', params: { message: 'Hi' }, timestamp: '' },
    })),
  });

  async function listen(eve = member('Eve')) {
    const shown = await showPart(<ConferenceOverlay />, connected(eve));
    const badge = () => document.querySelector('.top-left-menu .badge-icon-number')?.textContent;
    return {
      ...shown,
      written(...ids: string[]) {
        shown.update(historyOf(...ids));
        const sounds = shown.shell.heard.filter(({ eventName }) => eventName === 'conference:new-message');
        return [badge(), sounds.length];
      },
    };
  }

  it('counts what is unread, and sounds when another begins to write', async () => {
    const { written } = await listen();
    expect(written('carl')).toEqual(['1', 1]);
    expect(written('carl', 'carl')).toEqual(['2', 1]);
    expect(written('carl', 'carl', 'zoe')).toEqual(['3', 2]);
    expect(written('carl', 'carl', 'zoe')).toEqual(['3', 2]);
    expect(written('carl', 'carl', 'zoe', 'eve')).toEqual([undefined, 2]);
  });

  it('sounds again for the same sender once the earlier message was read', async () => {
    const { written, update } = await listen();
    written('carl');
    await press('Chat');
    await press('Chat');
    update(connected(member('Eve', { persistences: { lastSeenChatMessage: 1 } })));
    expect(written('carl', 'carl')).toEqual(['1', 2]);
  });

  it('counts silently for who turned the sound off', async () => {
    const { written } = await listen(
      member('Eve', { live: { ...live, metadata: { ...live.metadata, soundMuted: true } } }),
    );
    expect(written('carl')).toEqual(['1', 0]);
  });

  it('is quiet while the chat is open; opening it and hanging up set the read mark', async () => {
    const { written, sent } = await listen();
    const mark = (lastSeenChatMessage: number) => ['update_persistences', 'me', { lastSeenChatMessage }];
    written('carl');
    await press('Chat');
    expect(sent()).toEqual([mark(1)]);
    expect(written('carl', 'zoe')).toEqual([undefined, 1]);
    await press('Hang up');
    expect(sent().slice(-2)).toEqual([mark(2), ['hang_up', 'me', {}]]);
  });
});
