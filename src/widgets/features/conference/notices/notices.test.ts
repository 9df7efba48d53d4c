import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { Participant, SessionState } from '../../../../protocol/conference.ts';
import { fillPlaces } from '../../../../shared/texts/texts.ts';
import { initialConference, type ConferenceSlice } from '../conferenceSlice.ts';
import { look, noticesFor as noticesUnder, type Circumstances } from './noticeRules.ts';
import { createNotices } from './notices.ts';

interface Live {
  audio?: Partial<SessionState>;
  video?: Partial<SessionState>;
  metadata?: Partial<Participant['live']['metadata']>;
}

const camera: Live = { video: { send: true, content: 'camera' } };

function member(id: string, { audio, video, metadata }: Live = {}): Participant {
  const { live, ...blank } = initialConference.currentParticipant;
  const connected = { ...live.audio, isConnected: true, ...audio };
  return {
    ...blank,
    id,
    name: id,
    live: {
      ...live,
      audio: connected,
      video: { ...live.video, ...video },
      metadata: { ...live.metadata, ...metadata },
    },
  };
}

/** The conference as "me" sees it, who is the first member. */
const seen = (participants: Participant[], absent: Participant[] = []): ConferenceSlice => ({
  ...initialConference,
  call: {
    ...initialConference.call,
    version: 1,
    activeArea: { features: [], participants },
    absentArea: { isActive: true, participants: absent },
  },
  currentParticipant: participants[0]!,
});

const screen: Live = { video: { send: true, content: 'screen' } };

type Sight = ReturnType<typeof look>;
const noticesFor = (before: Sight, after: Sight, circumstances?: Partial<Circumstances>) =>
  noticesUnder(before, after, {
    t: String,
    hasCancelled: false,
    hasChat: true,
    devices: { audio: 'live', video: 'live' },
    ...circumstances,
  });

const me = member('me');
const ann = member('ann');

describe('what a change tells', () => {
  it.each<[string, ConferenceSlice, ConferenceSlice, object[]]>([
    ['the first state', initialConference, seen([me, ann]), []],
    ['the end', seen([me, ann]), initialConference, []],
    [
      'a newcomer',
      seen([me]),
      seen([me, ann]),
      [{ key: 'PARTICIPANT_JOINED', translationReplacement: { '${0}': 'ann' } }],
    ],
    [
      'a return',
      seen([me], [ann]),
      seen([me, ann]),
      [{ key: 'PARTICIPANT_RECONNECTED', translationReplacement: { '${0}': 'ann' } }],
    ],
    [
      'a sender who leaves',
      seen([me, member('ann', camera)]),
      seen([me]),
      [{ key: 'PARTICIPANT_LEFT', translationReplacement: { '${0}': 'ann' } }, { key: 'CALL_ENDED' }],
    ],
    [
      'a sender who stops',
      seen([me, member('ann', camera)]),
      seen([me, ann]),
      [{ key: 'CAMERA_HAS_BEEN_MUTED' }],
    ],
    ['my own camera going off', seen([member('me', camera), ann]), seen([me, ann]), [{ key: 'CAM_MUTED' }]],
    [
      'my picture giving way to another',
      seen([member('me', camera), ann]),
      seen([me, member('ann', camera)]),
      [{ key: 'CAMERA_HAS_BEEN_CLAIMED_AS_SENDER', translationReplacement: { '${0}': 'ann' } }],
    ],
    [
      'a microphone that stays off',
      seen([member('me', { audio: { muted: true } })]),
      seen([member('me', { audio: { muted: true, inError: true } })]),
      [{ key: 'MIC_ERROR_UNMUTE' }],
    ],
  ])('%s', (_, before, after, notices) => {
    expect(noticesFor(look(before), look(after))).toMatchObject(notices);
  });

  const meWith = (metadata: Live['metadata']) => member('me', { metadata });
  const annWith = (metadata: Live['metadata']) => member('ann', { metadata });
  const asking = meWith({ isRequestingRecording: true, acceptedRecording: true });
  const muted = member('me', { audio: { muted: true } });
  const twoRoles = (): Participant => ({ ...me, roles: ['moderator', 'regular'] });

  it.each<[string, Participant[], Participant[], string[], Partial<Circumstances>?]>([
    ['my screen', [me, ann], [member('me', screen), ann], ['CAMERA_CLAIMED screen_share']],
    [
      'my screen giving way',
      [member('me', screen), ann],
      [me, member('ann', camera)],
      ['CAMERA_HAS_BEEN_CLAIMED_AS_SENDER stop_screen_share'],
    ],
    ["the end of another's screen", [me, member('ann', screen)], [me, ann], ['SCREEN_HAS_BEEN_MUTED']],
    [
      'a handed-over stream',
      [me, ann],
      [me, member('ann', { video: { send: true, content: 'stream' } })],
      [],
    ],
    ['my own mute', [me], [muted], ['MIC_MUTED']],
    ['a mute whose author I have just read', [me], [muted], [], { shownLast: 'REMOTE_MIC_MUTED' }],
    ['a hand that another lowered', [meWith({ hand: true })], [me], [], { shownLast: 'REMOTE_LOWERED_HAND' }],
    ['a new role', [twoRoles()], [{ ...me, roles: ['restricted'] }], ['ROLE_CHANGED']],
    ['the same two roles', [twoRoles()], [twoRoles()], []],
    ['my request to record', [me, ann], [asking, ann], ['RECORDING_REQUESTED']],
    ['the last yes', [asking, ann], [asking, annWith({ acceptedRecording: true })], ['RECORDING_ACCEPTED']],
    ['a no', [asking, ann], [me, annWith({ acceptedRecording: false })], ['RECORDING_DECLINED']],
    [
      'a no that crossed my cancel',
      [asking, ann],
      [me, annWith({ acceptedRecording: false })],
      ['RECORDING_CANCELLED'],
      { hasCancelled: true },
    ],
    ['the start', [asking, ann], [meWith({ isRecording: true }), ann], ['RECORDING_STARTED']],
    [
      "the end of another's recording",
      [me, annWith({ isRecording: true })],
      [me, ann],
      ['REMOTE_RECORDING_STOPPED'],
    ],
    ['the end of mine, which is not saved yet', [meWith({ isRecording: true }), ann], [me, ann], []],
  ])('%s', (_, before, after, told, circumstances) => {
    const notices = noticesFor(look(seen(before)), look(seen(after)), circumstances);
    expect(notices.map(({ key, icon }) => (icon ? `${key} ${icon}` : key))).toEqual(told);
  });

  it.each([
    ['ann', 'Hello%20there', 'ann: Hello there', 3000],
    ['ann', '100% %', 'ann: 100% %', 3000],
    ['ann', 'a%20'.repeat(29), `ann: ${'a '.repeat(29)}`, 9000],
    ['ann', 'a%20'.repeat(80), `ann: ${'a '.repeat(80)}`, 15_000],
    ['Unregistered User', 'It%20leaks', 'conference.unregistered-name: It leaks', 3000],
  ])('a chat message, where there is no chat to read it in (case %#)', (name, text, message, time) => {
    const before = seen([me, ann]);
    const user = { ...ann, name };
    const history = [{ id: '1', user, action: { name: 'chat', params: { message: text }, timestamp: '' } }];
    const after = look({ ...before, call: { ...before.call, history } });
    expect(noticesFor(look(before), after)).toEqual([]);
    expect(noticesFor(look(before), after, { hasChat: false })).toEqual([
      { key: 'CHAT_MESSAGE', message, autoHideDuration: time },
    ]);
  });

  it.each([
    ['base', 'conference.role.regular'],
    ['training', 'conference.role.training.regular'],
  ] as const)('a new role by its name in a %s call', (type, name) => {
    const before = look(seen([{ ...me, roles: ['restricted'] }, ann]));
    const { call, ...after } = seen([{ ...me, roles: ['regular'] }, ann]);
    const notices = noticesFor(before, look({ ...after, call: { ...call, type } }));
    expect(notices).toEqual([{ key: 'ROLE_CHANGED', translationReplacement: { '${0}': name } }]);
  });

  it('all that others have written meanwhile', () => {
    const before = seen([me, ann]);
    const history = [ann, me, ann].map((user, place) => ({
      id: String(place),
      user,
      action: { name: 'chat' as const, params: { message: String(place) }, timestamp: '' },
    }));
    const after = look({ ...before, call: { ...before.call, history } });
    const told = noticesFor(look(before), after, { hasChat: false });
    expect(told).toMatchObject([{ message: 'ann: 0' }, { message: 'ann: 2' }]);
  });

  it('a picture that was lost, but not one that gave way to the 3D viewer', () => {
    const viewer = (mode: 'interactive' | 'spectator') => [{ name: 'cad-viewer' as const, mode }];
    const without = (features: Participant['live']['features']) => {
      const { live, ...rest } = member('me', { video: { isDecoupled: true } });
      return seen([{ ...rest, live: { ...live, features } }, ann]);
    };
    const told = (...states: ConferenceSlice[]) => {
      let before = look(seen([me, ann]));
      return [...states, seen([me, ann])].flatMap((state) => {
        const after = look(state, before);
        const notices = noticesFor(before, after);
        before = after;
        return notices.map(({ key }) => key);
      });
    };
    expect(told(without([]))).toEqual(['VIDEO_DECOUPLED', 'VIDEO_COUPLED']);
    expect(told(without(viewer('interactive')), without(viewer('spectator')))).toEqual([]);
  });

  it('lost sound and its return, but not the first connection', () => {
    const silent = seen([member('me', { audio: { isConnected: false } })]);
    const connecting = look(silent);
    const there = look(seen([me]), connecting);
    const lost = look(silent, there);
    const still = look(silent, lost);
    const back = look(seen([me]), still);
    const steps = [connecting, there, lost, still, back];
    const told = steps.slice(1).map((sight, index) => noticesFor(steps[index]!, sight).map(({ key }) => key));
    expect(told).toEqual([[], ['AUDIO_DECOUPLED'], [], ['AUDIO_COUPLED']]);
    // Whoever leaves the sound on purpose knows that it is gone, and needs no lasting notice.
    const decoupled = member('me', { audio: { isConnected: false, isDecoupled: true } });
    const withoutLine = look({ ...seen([me]), currentParticipant: decoupled }, there);
    const left = look(seen([decoupled]), there);
    const news = [lost, withoutLine, left].map((sight) => noticesFor(there, sight));
    expect(news).toEqual([
      [{ key: 'AUDIO_DECOUPLED', lastsUntil: 'AUDIO_COUPLED' }],
      [{ key: 'AUDIO_DECOUPLED', lastsUntil: 'AUDIO_COUPLED' }],
      [{ key: 'AUDIO_DECOUPLED' }],
    ]);
  });

  it.each<[string, ConferenceSlice['interrupted'][], string[]]>([
    ['sound that fails from the start', [{ audio: true }], ['AUDIO_DECOUPLED']],
    ['a picture that is lost alone', [{ video: true }, {}], ['VIDEO_DECOUPLED', 'VIDEO_COUPLED']],
    [
      'a picture that goes after the sound',
      [{ audio: true }, { audio: true, video: true }],
      ['AUDIO_DECOUPLED', 'VIDEO_DECOUPLED'],
    ],
  ])('%s', (_, interruptions, kinds) => {
    const connecting = seen([member('me', { audio: { isConnected: false } })]);
    let sight = look(connecting);
    const told = interruptions.flatMap((interrupted) => {
      const before = sight;
      sight = look({ ...connecting, interrupted }, before);
      return noticesFor(before, sight).map(({ key }) => key);
    });
    expect(told).toEqual(kinds);
  });
});

describe('the notice on display', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('gives way soon when others wait; the last stays its time', () => {
    const { currentSnackbar: current, showCustomSnackbar: show } = createNotices({
      translationService: { get: () => String },
    });
    show('CALL_ENDED');
    show('MIC_MUTED');
    show('PARTICIPANT_JOINED');
    show('PARTICIPANT_JOINED');
    expect(current.get()?.key).toBe('MIC_MUTED');
    vi.advanceTimersByTime(1000);
    expect(current.get()?.key).toBe('PARTICIPANT_JOINED');
    vi.advanceTimersByTime(2999);
    expect(current.get()?.key).toBe('PARTICIPANT_JOINED');
    vi.advanceTimersByTime(1);
    expect(current.get()).toBeUndefined();
  });

  it('keeps a name apart in a text from right to left', () => {
    const { currentSnackbar: current, showCustomSnackbar: show } = createNotices({
      translationService: { get: () => (_, places) => fillPlaces('${0} پیوست.', places) },
    });
    show('PARTICIPANT_JOINED', { translationReplacement: { '${0}': 'Kim' } });
    expect(current.get()?.message).toBe('\u2068Kim\u2069 پیوست.');
  });

  it('stays while the sound is gone, whatever is told in between', () => {
    const { currentSnackbar: current, showCustomSnackbar: show } = createNotices({
      translationService: { get: () => String },
    });
    show('AUDIO_DECOUPLED', { lastsUntil: 'AUDIO_COUPLED' });
    show('PARTICIPANT_JOINED');
    vi.advanceTimersByTime(60_000);
    show('AUDIO_COUPLED');
    expect(current.get()?.key).toBe('AUDIO_DECOUPLED');
    vi.advanceTimersByTime(0);
    expect(current.get()?.key).toBe('AUDIO_COUPLED');
  });

  it.each([
    ['came up before another one', ['Careful', 'Left', 'Right', 'Left']],
    ['is still on display', ['Left', 'Left']],
  ])('tells an instruction again that %s', (_, written) => {
    const { currentSnackbar: current, addSnackbarToQueue: queue } = createNotices({
      translationService: { get: () => String },
    });
    for (const message of written) queue('CHAT_MESSAGE', { message });
    const read = written.map(() => {
      const text = current.get()?.message;
      vi.advanceTimersByTime(3000);
      return text;
    });
    expect(read).toEqual(written);
  });

  it('ends with how things are, however quickly they changed', () => {
    const { currentSnackbar: current, showCustomSnackbar: show } = createNotices({
      translationService: { get: () => String },
    });
    for (const key of ['AUDIO_COUPLED', 'AUDIO_DECOUPLED', 'AUDIO_COUPLED'] as const) show(key);
    vi.advanceTimersByTime(2000);
    expect(current.get()?.key).toBe('AUDIO_COUPLED');
    vi.advanceTimersByTime(3000);
    expect(current.get()).toBeUndefined();
  });
});
