import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { Participant, SessionState } from '../../../../protocol/conference.ts';
import { initialConference, type ConferenceSlice } from '../conferenceSlice.ts';
import { look, noticesFor } from './noticeRules.ts';
import { createNotices } from './notices.ts';

interface Live {
  audio?: Partial<SessionState>;
  video?: Partial<SessionState>;
}

const camera: Live = { video: { send: true, content: 'camera' } };

function member(id: string, { audio, video }: Live = {}): Participant {
  const { live, ...blank } = initialConference.currentParticipant;
  const connected = { ...live.audio, isConnected: true, ...audio };
  return { ...blank, id, name: id, live: { ...live, audio: connected, video: { ...live.video, ...video } } };
}

/** As "me" sees the conference; the first member is "me". */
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
      [{ key: 'PARTICIPANT_LEFT', translationReplacement: { '${0}': 'ann' } }],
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
    expect(noticesFor(look(before), look(after))).toEqual(notices);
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

  it('stays while the sound is gone, whatever is told in between', () => {
    const { currentSnackbar: current, showCustomSnackbar: show } = createNotices({
      translationService: { get: () => String },
    });
    show('AUDIO_DECOUPLED');
    show('PARTICIPANT_JOINED');
    vi.advanceTimersByTime(60_000);
    show('AUDIO_COUPLED');
    expect(current.get()?.key).toBe('AUDIO_DECOUPLED');
    vi.advanceTimersByTime(0);
    expect(current.get()?.key).toBe('AUDIO_COUPLED');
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
