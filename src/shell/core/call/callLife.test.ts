import { expect, test } from 'vitest';

import type { CallJoined } from '../../../protocol/calls.ts';
import { callOf, liveOn, NO_CALL, type CallEffect, type CallEvent } from './callLife.ts';

const joined = (callID: string): CallEvent => ({
  name: 'joined',
  record: { callID, fsConfig: { username: callID } } as CallJoined,
  isMultipoint: false,
});
const join = (callID: string): CallEvent => ({
  name: 'join',
  call: { callID },
  request: { id: 'me', callID, name: 'Me', role: 'receiver' },
  page: 'JOIN',
});
const session = (callID: string, isRepeated = true, page = 'GET_SERVICE'): CallEvent => ({
  name: 'sessionRequested',
  session: { callID, defaultInvitationID: 'i', isRepeated },
  page,
});
const offered = (callID: string): CallEvent => ({ name: 'sessionOffered', callID });
const refused = (error: 'unexpectedError' | 'userIsBusy'): CallEvent => ({ name: 'refused', error });
const leave: CallEvent = { name: 'hangUp' };
const settled: CallEvent = { name: 'settled' };
const registered: CallEvent = { name: 'registered' };
const timeUp: CallEvent = { name: 'timeUp' };

const inWords = (effect: CallEffect) =>
  Object.entries(effect)
    .filter(([name]) => name !== 'isMultipoint' && name !== 'useMedia')
    .map(([name, value]) => `${name} ${value.callID ?? String(value).split('.').at(-1)}`);

function play(story: CallEvent[]) {
  let life = NO_CALL;
  const effects = story.flatMap((event) => {
    const [next, ...todo] = liveOn(life, event);
    life = next;
    return todo.flatMap(inWords);
  });
  return [...effects, [life.phase, callOf(life)?.callID].filter(Boolean).join(' ')].join(', ');
}

// oxfmt-ignore
test.each<[string, CallEvent[], string]>([
  ['somebody is let in', [join('c1'), joined('c1')], 'join c1, enter c1, established c1'],
  ['a ring becomes a call', [joined('c1')], 'enter c1, established c1'],
  ['another call is confirmed while they join', [join('c1'), joined('c2')], 'join c1, leave c2, joining c1'],
  ['another call is confirmed in a call', [joined('c1'), joined('c2')], 'enter c1, leave c2, established c1'],
  ['the request was lost with the line', [join('c1'), registered], 'join c1, join c1, joining c1'],
  ['a call comes through a lost line', [joined('c1'), registered], 'enter c1, askWhetherRuns c1, established c1'],
  ['nobody answers', [join('c1'), timeUp], 'join c1, endWith couldNotConnect, none'],
  ['the server refuses the joining', [join('c1'), refused('unexpectedError')],
    'join c1, endWith couldNotConnect, refuse unexpectedError, none'],
  ['a late refusal of something else', [join('c1'), refused('userIsBusy')], 'join c1, refuse userIsBusy, joining c1'],
  ['the server ends it', [joined('c1'), { name: 'ended', callID: 'c1' }], 'enter c1, endWith callEnded, none'],
  ['the server ends another', [joined('c1'), { name: 'ended', callID: 'c2' }], 'enter c1, established c1'],

  ['a confirmation crosses the hang-up', [join('c1'), leave, joined('c1')], 'join c1, none'],
  ['they are led back into the call that they have just left', [joined('c1'), leave, settled, joined('c1')],
    'enter c1, enter c1, established c1'],
  ['the goodbye to an earlier call is answered', [joined('c1'), leave, { name: 'settled', callID: 'c0' }, joined('c1')],
    'enter c1, none'],
  ['they ring back into it by its number', [joined('c1'), leave, { name: 'ask' }, session('c1', false), offered('c1'), join('c1'), joined('c1')],
    'enter c1, offer c1, join c1, enter c1, established c1'],

  ['no session comes', [{ name: 'ask' }, timeUp], 'refuse unexpectedError, none'],
  ['a session is told of in a call', [joined('c1'), session('c2')], 'enter c1, established c1'],
  ['who has gone back from a session hears of it again', [session('c1'), offered('c1'), session('c1')], 'offer c1, none'],
  ['who is still on its way hears of it again', [session('c1'), offered('c1'), session('c1', true, 'JOIN')],
    'offer c1, offer c1, none'],
  ['who turned away while it began hears of it again', [session('c1'), offered('c1'), join('c1'), { name: 'pageOpened', page: 'HOME' }, session('c1')],
    'offer c1, join c1, none'],
  ['who waited for it in vain hears of it again', [session('c1'), offered('c1'), join('c1'), timeUp, session('c1')],
    'offer c1, join c1, endWith couldNotConnect, offer c1, none'],
])('%s', (_, story, told) => {
  expect(play(story)).toBe(told);
});
