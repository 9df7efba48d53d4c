// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { Suspense, type ReactNode } from 'react';
import { describe, expect, it, onTestFinished, vi } from 'vitest';

import type { Participant } from '../../../../protocol/conference.ts';
import { connected, member, showPart, towards } from '../controls/testing.tsx';
import { NoticeArea } from '../notices/NoticeArea.tsx';
import { ConferenceOverlay } from '../overlay/ConferenceOverlay.tsx';
import { CallBelowDialog } from '../toolbar/CallBelowDialog.tsx';
import { BackButtonQuestion } from './BackButtonQuestion.tsx';
import { PartnerDisconnectedQuestion } from './PartnerDisconnectedQuestion.tsx';
import { ProblemReportQuestion } from './ProblemReportQuestion.tsx';
import { RemoteAccessQuestion } from './RemoteAccessQuestion.tsx';
// Loaded ahead, so that no test waits for the compiler.
import './ConfirmInCall.tsx';

const [eve, carl, zoe] = [member('Eve'), member('Carl'), member('Zoe')];
const lost = (name: string) => member(name, { isTimedOut: true });
const hangUp = ['hang_up', 'me', {}];

const show = (question: ReactNode, participants = [eve, carl, zoe]) =>
  showPart(<Suspense fallback="asking">{question}</Suspense>, connected(...participants));
const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));
const isAsking = () => Boolean(screen.queryByText('asking') ?? screen.queryByRole('dialog'));

it('ends the call after Back only when the person says so', async () => {
  const { shell, sent } = await show(<BackButtonQuestion />);
  await act(async () => shell.send('conference:back-button'));
  await press('Stay in conference');
  expect([isAsking(), sent()]).toEqual([false, []]);
  await act(async () => shell.send('conference:back-button'));
  await press('Leave conference');
  expect(sent()).toContainEqual(hangUp);
});

it('holds the tools of the shell back until the last question is answered', async () => {
  const waiting = (...participants: Participant[]) => ({
    waitingArea: { isActive: true, isAutoAllowing: false, participants },
  });
  const { shell, update, deliver } = await show(
    <>
      <NoticeArea />
      <BackButtonQuestion />
      <RemoteAccessQuestion />
    </>,
    [member('Eve', { skills: { join_response: towards('regular') } }), carl],
  );
  const held = () => shell.heard.findLast(({ eventName }) => eventName === 'conference:question')?.content;
  update(waiting(zoe));
  expect(held()).toEqual({ title: 'Zoe wants to join.', canWait: true });
  await act(async () => shell.send('conference:back-button'));
  deliver('request_remoteaccess', { originId: 'carl' });
  await press('Agree');
  expect(held()).toMatchObject({ title: expect.stringContaining('leave the conference'), canWait: false });
  await press('Stay in conference');
  expect(held()).toMatchObject({ canWait: true });
  update(waiting());
  expect(held()).toEqual({});
});

it('tells the shell only what is new: each guest once, and nothing when one of them goes', async () => {
  const { shell, update } = await show(<ConferenceOverlay />, [
    member('Eve', { skills: { join_response: towards('regular') } }),
  ]);
  const told = () =>
    shell.heard
      .splice(0)
      .filter(({ eventName }) => eventName === 'conference:question')
      .map(({ content }) => content);
  const tellsOf = (...participants: Participant[]) => {
    update({ waitingArea: { isActive: true, isAutoAllowing: false, participants } });
    return told();
  };
  const wants = (name: string) => ({ title: `${name} wants to join.`, canWait: true });
  const names = (name: string) => ({ ...wants(name), isAside: true });
  act(() => shell.send('communication:ready'));
  expect(told()).toEqual([{}]);
  expect(tellsOf(carl)).toEqual([wants('Carl')]);
  expect(tellsOf(carl, zoe)).toEqual([names('Zoe')]);
  expect(tellsOf(zoe)).toEqual([]);

  await act(async () => shell.send('conference:back-button'));
  await screen.findByRole('dialog');
  expect(told()).toHaveLength(1);
  expect(tellsOf(carl, zoe)).toEqual([]);
  expect(tellsOf()).toEqual([]);
  await press('Stay in conference');
  expect(told()).toEqual([{}]);
});

it('lets a guest who asks again and again disturb nobody, least of all after a no', async () => {
  const { shell, update } = await show(<NoticeArea />, [
    member('Eve', { skills: { join_response: towards('regular') } }),
  ]);
  const ask = (guest?: Participant) => {
    shell.heard.length = 0;
    update({ waitingArea: { isActive: true, isAutoAllowing: false, participants: guest ? [guest] : [] } });
    const told = shell.heard.flatMap(({ eventName, content }) =>
      eventName === 'conference:question' && Object.keys(content as object).length > 0 ? [content] : [],
    );
    return [screen.queryByText(/wants to join/) !== null, told];
  };
  const aside = (name: string) => ({ title: `${name} wants to join.`, isAside: true });
  expect(ask(carl)).toEqual([true, [{ title: 'Carl wants to join.', canWait: true }]]);
  ask();
  expect(ask(carl)).toEqual([true, []]);
  ask();
  // She asks with another client, and so counts as somebody else.
  expect(ask(zoe)).toEqual([true, [{ ...aside('Zoe'), canWait: true }]]);

  await press('Deny access');
  ask();
  expect(ask(zoe)).toEqual([false, []]);
  ask();
  expect(ask({ ...member('Zoe 2'), wasRefused: true })).toEqual([false, []]);
  ask();
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 61_000);
  expect(ask(zoe)).toEqual([true, [aside('Zoe')]]);
  vi.restoreAllMocks();
});

it('leads the keys back into the call once a guest has their answer', async () => {
  const { update } = await show(
    <main>
      <NoticeArea />
    </main>,
    [member('Eve', { skills: { join_response: towards('regular') } })],
  );
  update({ waitingArea: { isActive: true, isAutoAllowing: false, participants: [carl, zoe] } });
  await userEvent.click(
    screen.getByRole('button', { name: 'Accept join', description: 'Carl wants to join.' }),
  );
  update({ waitingArea: { isActive: true, isAutoAllowing: false, participants: [zoe] } });
  expect(document.activeElement).toBe(screen.getByRole('main'));
});

it('tells below a dialog who waits for as long as they wait, and who is alone', async () => {
  const helper = member('Eve', { skills: { join_response: towards('regular') } });
  const { update } = await show(
    <>
      <NoticeArea />
      <CallBelowDialog />
    </>,
    [helper, carl],
  );
  const reads = () => document.querySelector('.call-strip output')?.textContent;
  const waiting = (...participants: Participant[]) => ({ waitingArea: { isActive: true, participants } });
  expect(reads()).toBe('');
  update({ ...connected(helper), ...waiting(zoe) });
  expect(reads()).toBe('Zoe wants to join.');
  update(waiting(zoe, member('Robin')));
  expect(reads()).toBe('Robin wants to join.');
  update(waiting());
  expect(reads()).toContain('the only participant');
});

/** Does what cuts a partner off, and waits until they are missed. */
async function miss(cut: () => void) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  cut();
  await act(async () => void vi.advanceTimersByTime(1900));
  expect(isAsking()).toBe(false);
  await act(async () => void vi.advanceTimersByTime(100));
  vi.useRealTimers();
}

describe('a partner who is cut off', () => {
  it.each([
    ['the only other is lost', [eve, carl], [eve, lost('Carl')], true],
    ['the last of two others is lost', [eve, carl, lost('Zoe')], [eve, lost('Carl'), lost('Zoe')], true],
    ['one of two others is lost', [eve, carl, zoe], [eve, lost('Carl'), zoe], false],
    ['this member is the one who is lost', [eve, carl], [lost('Eve'), carl], false],
    ['the other hangs up', [eve, carl], [eve], false],
  ])('when %s', async (_, before, after, asks) => {
    const { update } = await show(<PartnerDisconnectedQuestion />, before);
    await miss(() => update(connected(...after)));
    expect(isAsking()).toBe(asks);
  });

  it('takes the question away by returning or leaving, and else the call can be ended', async () => {
    const { update, sent } = await show(<PartnerDisconnectedQuestion />, [eve, carl]);
    for (const present of [[eve, carl], [eve]]) {
      await miss(() => update(connected(eve, lost('Carl'))));
      update(connected(...present));
      expect(isAsking()).toBe(false);
    }
    await miss(() => update(connected(eve, lost('Carl'))));
    await press('End Call');
    expect(sent()).toContainEqual(hangUp);
  });
});

it('asks about a partner who is cut off only after the guest who wants to come in', async () => {
  const helper = member('Eve', { skills: { join_response: towards('regular') } });
  const { update } = await show(<PartnerDisconnectedQuestion />, [helper, carl]);
  const knocking = (...participants: Participant[]) =>
    update({ ...connected(helper, lost('Carl')), waitingArea: { isActive: true, participants } });
  await miss(() => knocking(zoe));
  expect(isAsking()).toBe(false);
  knocking();
  expect(isAsking()).toBe(true);
});

it.each([
  ['whom a server leaves waiting though it should let everybody in', true, carl, 3000],
  ['who was refused and goes on waiting', false, { ...carl, wasRefused: true }, 60_000],
])('after a while asks for a guest %s, and the line below a tool names them', async (...cases) => {
  const [, isAutoAllowing, guest, time] = cases;
  const { shell, update } = await show(<NoticeArea />, [
    member('Eve', { skills: { join_response: towards('regular') } }),
  ]);
  const named = () => shell.heard.findLast(({ eventName }) => eventName === 'conference:live-media')?.content;
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  update({ waitingArea: { isActive: true, isAutoAllowing, participants: [guest] } });
  await act(() => vi.advanceTimersByTimeAsync(time - 100));
  expect([screen.queryByText(/wants to join/), named()]).toEqual([
    null,
    expect.not.objectContaining({ waiting: 'Carl' }),
  ]);
  await act(() => vi.advanceTimersByTimeAsync(100));
  screen.getByText(/wants to join/);
  expect(named()).toMatchObject({ waiting: 'Carl' });
  update({ waitingArea: { isActive: true, participants: [] } });
  expect(named()).not.toMatchObject({ waiting: 'Carl' });
});

describe('remote access', () => {
  const granted = (to: string, connectionQuality: string) => [
    'response_remoteaccess',
    to,
    { isAllowedToAccess: true, data: expect.objectContaining({ connectionQuality }) },
  ];

  it('is asked for once, and again after it was given back', async () => {
    const { deliver, sent, shell } = await show(<RemoteAccessQuestion />);
    deliver('request_remoteaccess', { originId: 'carl' });
    await screen.findByText(/^Carl would like/);
    await press('Agree');
    expect(sent()).toEqual([granted('carl', '')]);

    shell.send('settings:media-constraints', { connectionQuality: 'edge' });
    deliver('request_remoteaccess', { originId: 'carl' });
    expect([isAsking(), sent()]).toEqual([false, [granted('carl', 'edge')]]);

    deliver('change_device', { originId: 'carl', resetRemoteAccess: true });
    deliver('request_remoteaccess', { originId: 'carl' });
    expect([isAsking(), sent()]).toEqual([true, []]);
  });

  it('asks no more once the person has agreed in the dialog of the shell', async () => {
    const { deliver, sent, shell } = await show(<RemoteAccessQuestion />);
    deliver('request_remoteaccess', { originId: 'carl' });
    act(() => shell.send('conference:remote-access', { id: 'carl' }));
    deliver('request_remoteaccess', { originId: 'carl' });
    expect([isAsking(), sent()]).toEqual([false, [granted('carl', ''), granted('carl', '')]]);
  });

  it('still names the asker after they have left', async () => {
    const { deliver, update } = await show(<RemoteAccessQuestion />);
    deliver('request_remoteaccess', { originId: 'carl' });
    update({ ...connected(eve, zoe), absentArea: { isActive: true, participants: [carl] } });
    await screen.findByText(/^Carl would like/);
  });

  it.each(['Decline', 'Close'])(
    'is refused by %s, and whoever asked meanwhile asks again',
    async (button) => {
      const { deliver, sent } = await show(<RemoteAccessQuestion />);
      for (const originId of ['carl', 'zoe']) deliver('request_remoteaccess', { originId });
      await press(button);
      expect([isAsking(), sent()]).toEqual([
        false,
        [['response_remoteaccess', 'carl', { isAllowedToAccess: false, data: {} }]],
      ]);
      deliver('request_remoteaccess', { originId: 'zoe' });
      await screen.findByText(/^Zoe would like/);
    },
  );
});

it.each([
  ['that she asked for herself at once', { inquirer: 'eve', originId: 'eve' }, undefined, ['Echo']],
  ['for another after her yes', { inquirer: 'carl', originId: 'carl' }, 'Yes', ['Echo']],
  ['for another not after her no', { inquirer: 'carl', originId: 'carl' }, 'No', []],
  ['not for one who only claims that she asked', { inquirer: 'eve', originId: 'carl' }, 'No', []],
])("sends Eve's problem report %s", async (_, request, answer, reports) => {
  const { deliver, shell } = await show(<ProblemReportQuestion />);
  deliver('problem_report', { ...request, comments: 'Echo' });
  if (answer) await press(answer);
  const told = shell.heard.filter(({ eventName }) => eventName === 'conference:receive_problem_report');
  expect([told.map(({ content }) => content), isAsking()]).toEqual([reports, false]);
});

it('sends the own problem report also while the question of another is open', async () => {
  const { deliver, shell } = await show(<ProblemReportQuestion />);
  deliver('problem_report', { inquirer: 'carl', originId: 'carl', comments: 'Noise' });
  deliver('problem_report', { inquirer: 'eve', originId: 'eve', comments: 'Echo' });
  const told = shell.heard.filter(({ eventName }) => eventName === 'conference:receive_problem_report');
  expect([told.map(({ content }) => content), isAsking()]).toEqual([['Echo'], true]);
});
