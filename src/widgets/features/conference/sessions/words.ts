import type { DeviceState, MediaType, SessionState } from '../../../../protocol/conference.ts';
import type { Wanted } from './steps.ts';
import type { OwnAction } from './tell.ts';

/** What the member and the others know of the microphone or camera by this client's words. */
export interface Told {
  /** The last word on whether it is on. */
  last?:
    | 'mute'
    /** Somebody else's mute is done. */
    | 'muted'
    | 'unmute'
    /** It should be on, and counts as muted only because there is no device. */
    | 'away'
    /** The device is there after all. */
    | 'back';
  /** The last report on the session, until the server's state shows it. */
  report?: 'outdated' | `${boolean} ${boolean}`;
  /** Why it isn't on, as the member has read. */
  reason?: DeviceState;
}

interface Present {
  device: DeviceState;
  /** The others hear or see it. */
  isOpen: boolean;
  /** The server's state. */
  known: SessionState;
}

export const isQuiet = ({ last }: Told): boolean => last === 'mute' || last === 'muted';
/** The member is muted for nobody but the missing device. */
export const isOwed = ({ last }: Told): boolean => last === 'away' || last === 'back';

const REASONS: DeviceState[] = ['refused', 'busy', 'lost'];

/**
 * What has to be said, so that all know how the microphone or camera stands: `words` to the others, and to the member
 * the `reason` why it isn't on.
 */
export function wordsFor(
  type: MediaType,
  wanted: Wanted,
  { device, isOpen, known }: Present,
  told: Told,
): { told: Told; words: OwnAction[]; reason?: DeviceState } {
  const isOn = wanted.send && !wanted.muted;
  // An unmute is on its way, or was overtaken by a mute: a word now could undo either.
  const isCrossing = told.last === 'unmute' && !isOn;
  // While its picture is muted the iOS app doesn't send, and would let go of the camera.
  const isDialling = device === 'opening' && type === 'video' && wanted.isRigid;
  // What was lent comes back by itself.
  if (device === 'lent' || isCrossing || isDialling) return { told, words: [] };
  if (told.last === 'back' && device === 'live' && known.send) {
    const { content, codecs } = known;
    const params = { type, content, codecs };
    return { told: { ...told, last: 'unmute' }, words: [{ name: 'unmute_session', params }] };
  }

  const words: OwnAction[] = [];
  let { last } = told;
  const muted = !isOpen;
  if (last === 'unmute') {
    words.push({ name: muted ? 'muted_session' : 'unmuted_session', params: { type } });
    last = undefined;
  }
  if (isOn) last = muted ? 'away' : undefined;

  const error = device === 'refused' || device === 'busy';
  const report = `${muted} ${error}` as const;
  const isNews = error !== Boolean(known.inError) || (isOn && muted);
  if (told.report === 'outdated' || (isNews && report !== told.report))
    words.push({ name: 'updated_session', params: { type, muted, error } });
  const reason = last === 'away' && REASONS.includes(device) ? device : undefined;
  return {
    told: { last, report: isNews ? report : undefined, reason },
    words,
    reason: reason === told.reason ? undefined : reason,
  };
}
