import type { DeviceState, MediaType, SessionState } from '../../../../protocol/conference.ts';
import type { OwnAction } from './sendOwnAction.ts';
import type { Wanted } from './steps.ts';

/** What this client has told the member and the others about its microphone or camera. */
export interface Told {
  /** What it has told last on whether the device is on. */
  last?:
    | 'mute'
    /** Another member has muted it, and this client has confirmed that. */
    | 'muted'
    | 'unmute'
    /** The others read that it is muted, only because there is no device. */
    | 'noDevice'
    /** The same, and the device is there by now. */
    | 'deviceFound';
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
/** The member counts as muted only because the device was missing. */
export const lacksOnlyDevice = ({ last }: Told): boolean => last === 'noDevice' || last === 'deviceFound';

const REASONS: DeviceState[] = ['refused', 'busy', 'lost'];

/** The actions that tell the others how the microphone or camera stands, and for the member the reason why it isn't on. */
export function actionsFor(
  type: MediaType,
  wanted: Wanted,
  { device, isOpen, known }: Present,
  told: Told,
): { told: Told; actions: OwnAction[]; reason?: DeviceState } {
  const isOn = wanted.send && !wanted.muted;
  // An unmute is on its way, or was overtaken by a mute: a further action could undo either.
  const isCrossing = told.last === 'unmute' && !isOn;
  // While its picture is muted the iOS app doesn't send, and would let go of the camera.
  const isDialling = device === 'opening' && type === 'video' && wanted.isRigid;
  // A device that was lent to a dialog comes back by itself.
  if (device === 'lent' || isCrossing || isDialling) return { told, actions: [] };
  if (told.last === 'deviceFound' && device === 'live' && known.send) {
    const { content, codecs } = known;
    const params = { type, content, codecs };
    return { told: { ...told, last: 'unmute' }, actions: [{ name: 'unmute_session', params }] };
  }

  const actions: OwnAction[] = [];
  let { last } = told;
  const muted = !isOpen;
  if (last === 'unmute') {
    actions.push({ name: muted ? 'muted_session' : 'unmuted_session', params: { type } });
    last = undefined;
  }
  if (isOn) last = muted ? 'noDevice' : undefined;

  const error = device === 'refused' || device === 'busy';
  const report = `${muted} ${error}` as const;
  const isNews = error !== Boolean(known.inError) || (isOn && muted);
  if (told.report === 'outdated' || (isNews && report !== told.report))
    actions.push({ name: 'updated_session', params: { type, muted, error } });
  const reason = last === 'noDevice' && REASONS.includes(device) ? device : undefined;
  return {
    told: { last, report: isNews ? report : undefined, reason },
    actions,
    reason: reason === told.reason ? undefined : reason,
  };
}
