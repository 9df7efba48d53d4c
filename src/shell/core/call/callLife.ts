import type {
  CallAccess,
  CallJoined,
  FsConfig,
  JoinCallRequest,
  ServiceSessionError,
} from '../../../protocol/calls.ts';
import type { Party } from '../../../protocol/connection.ts';

export interface EnteredCall {
  callID: string;
  defaultInvitationID?: string;
  fsRoomNumber?: string | number;
  /** The join screen names one party, the server a list. */
  participants?: Party | Party[];
}

interface Outside {
  /** `asked`: the person has entered a service number, and waits for the session. */
  phase: 'none' | 'asked';
  /** The id of the call that was left last. The server may still confirm the joining of it. */
  left?: string;
  /** The id of the service session whose join screen was opened last. The server tells of it again after a lost line. */
  offered?: string;
}

interface Joining {
  phase: 'joining';
  call: EnteredCall;
  request: JoinCallRequest;
  /** The page on which the person asked to join. */
  page?: string;
}

interface Established {
  phase: 'established';
  call: EnteredCall;
}

/** The one call that this client can be in. */
export type CallLife = Outside | Joining | Established;

export type CallEvent =
  | { name: 'ask' }
  | ({ name: 'join' } & Omit<Joining, 'phase'>)
  | { name: 'joined'; record: CallJoined; isMultipoint: boolean }
  /**
   * The server knows that this client has left the call, or any call when there is no `callID`. Nothing that it sent
   * before is still under way.
   */
  | { name: 'settled'; callID?: string }
  | { name: 'hangUp' }
  | { name: 'pageOpened'; page?: string }
  /** The server has ended the call, or the present one when there is no `callID`. */
  | { name: 'ended'; callID?: string }
  | { name: 'refused'; error: ServiceSessionError }
  | { name: 'sessionRequested'; session: CallAccess & { isRepeated?: boolean }; page?: string }
  | { name: 'sessionOffered'; callID: string }
  | { name: 'registered' | 'timeUp' };

export type CallEffect =
  | { join: JoinCallRequest }
  | { useMedia: FsConfig }
  | { enter: CallJoined; isMultipoint: boolean }
  /** Shows why the call has ended, because nobody here has ended it. */
  | { endWith: string }
  /** The server has let this client into a second call. Those who are in it would wait for a member who never comes. */
  | { leave: string }
  | { refuse: ServiceSessionError }
  | { offer: CallAccess }
  | { askWhetherRuns: string };

/** After so many milliseconds in a phase comes the event `timeUp`. */
export const TIME_LIMITS: Partial<Record<CallLife['phase'], number>> = { asked: 30_000, joining: 30_000 };

export const NO_CALL: CallLife = { phase: 'none' };

/** Errors with which the server also refuses to let somebody join. */
const JOINING_ERRORS: ServiceSessionError[] = [
  'TooManyCallsOpen',
  'noConnectionToMediaserver',
  'unexpectedError',
];

export const callOf = (life: CallLife): EnteredCall | undefined => ('call' in life ? life.call : undefined);

type Step = [CallLife, ...CallEffect[]];

const entered = (record: CallJoined, isMultipoint: boolean): Step => [
  { phase: 'established', call: record },
  { useMedia: record.fsConfig },
  { enter: record, isMultipoint },
];

function whileOutside(life: Outside, event: CallEvent): Step {
  switch (event.name) {
    case 'ask':
      return [{ ...life, phase: 'asked' }];
    case 'settled':
      return life.left === (event.callID ?? life.left) ? [{ ...life, left: undefined }] : [life];
    case 'joined':
      return event.record.callID === life.left ? [life] : entered(event.record, event.isMultipoint);
    case 'refused':
      return [{ ...life, phase: 'none' }, { refuse: event.error }];
    case 'timeUp':
      return [{ ...life, phase: 'none' }, { refuse: 'unexpectedError' }];
    case 'sessionRequested': {
      const { session, page } = event;
      // The person has left the join screen of this session, and isn't led there again.
      const isTurnedDown = session.isRepeated && session.callID === life.offered && page !== 'JOIN';
      return isTurnedDown ? [life] : [{ ...life, phase: 'none' }, { offer: session }];
    }
    case 'sessionOffered':
      return [{ ...life, offered: event.callID }];
    default:
      return [life];
  }
}

function whileJoining(life: Joining, event: CallEvent): Step {
  const { callID } = life.call;
  const turnedAway: CallLife = { phase: 'none', left: callID, offered: callID };
  const failed: Step = [{ phase: 'none', left: callID }, { endWith: 'views.provide.alert.couldNotConnect' }];
  switch (event.name) {
    case 'joined':
      return event.record.callID === callID
        ? entered(event.record, event.isMultipoint)
        : [life, { leave: event.record.callID }];
    case 'registered':
      // The request may have got lost with the line, so it is sent again.
      return [life, { join: life.request }];
    case 'hangUp':
      return [turnedAway];
    case 'pageOpened':
      // The person has opened another page before the server let them in. They must not enter the call, with their camera
      // on.
      return [event.page === life.page ? life : turnedAway];
    case 'refused':
      return [...(JOINING_ERRORS.includes(event.error) ? failed : [life]), { refuse: event.error }] as Step;
    case 'timeUp':
      return failed;
    default:
      return [life];
  }
}

function whileEstablished(life: Established, event: CallEvent): Step {
  const { callID } = life.call;
  switch (event.name) {
    case 'joined':
      // During a call the same record brings fresh media-server settings, and who is there now.
      return event.record.callID === callID
        ? [{ ...life, call: event.record }, { useMedia: event.record.fsConfig }]
        : [life, { leave: event.record.callID }];
    case 'registered':
      // The server may have been started anew, and know nothing of the call.
      return [life, { askWhetherRuns: callID }];
    case 'hangUp':
      return [{ phase: 'none', left: callID }];
    case 'refused':
      return [life, { refuse: event.error }];
    default:
      return [life];
  }
}

/** Returns the state of the call after an event, and the effects to carry out. */
export function liveOn(life: CallLife, event: CallEvent): Step {
  if (event.name === 'join') {
    const { call, request, page } = event;
    return [{ phase: 'joining', call, request, page }, { join: request }];
  }
  const call = callOf(life);
  if (event.name === 'ended') {
    const isThis = call && (event.callID ?? call.callID) === call.callID;
    return isThis
      ? [{ phase: 'none', left: call.callID }, { endWith: 'views.main.text.notification.callEnded' }]
      : [life];
  }
  if (life.phase === 'joining') return whileJoining(life, event);
  return life.phase === 'established' ? whileEstablished(life, event) : whileOutside(life, event);
}
