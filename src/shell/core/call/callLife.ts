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
  /** Whoever has `asked` waits for a service session. */
  phase: 'none' | 'asked';
  /** The call that was left last: a confirmation of it may still be under way. */
  left?: string;
  /** The session whose way in was open here. The server may tell of it again over the next line. */
  offered?: string;
}

interface Joining {
  phase: 'joining';
  call: EnteredCall;
  request: JoinCallRequest;
  /** The page that asked for it. */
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
  /** Nothing that the server said before it heard a goodbye is under way any more; without `callID` of no call. */
  | { name: 'settled'; callID?: string }
  | { name: 'hangUp' }
  | { name: 'pageOpened'; page?: string }
  /** By the server; without `callID` whatever call this is. */
  | { name: 'ended'; callID?: string }
  | { name: 'refused'; error: ServiceSessionError }
  | { name: 'sessionRequested'; session: CallAccess & { isRepeated?: boolean }; page?: string }
  | { name: 'sessionOffered'; callID: string }
  | { name: 'registered' | 'timeUp' };

export type CallEffect =
  | { join: JoinCallRequest }
  | { useMedia: FsConfig }
  | { enter: CallJoined; isMultipoint: boolean }
  /** The call ended, and nobody here asked for it. */
  | { endWith: string }
  | { refuse: ServiceSessionError }
  | { offer: CallAccess }
  | { askWhetherRuns: string };

/** After so many milliseconds in a phase comes the event `timeUp`. */
export const TIME_LIMITS: Partial<Record<CallLife['phase'], number>> = { asked: 30_000, joining: 30_000 };

export const NO_CALL: CallLife = { phase: 'none' };

/** These answer the joining, too: nothing else follows then. */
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
      // Whoever has gone back from it is not brought in again.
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
      return event.record.callID === callID ? entered(event.record, event.isMultipoint) : [life];
    case 'registered':
      // The request may have been lost with the line.
      return [life, { join: life.request }];
    case 'hangUp':
      return [turnedAway];
    case 'pageOpened':
      // Nobody is taken into a call, with their camera, that they turned away from before the server had let them in.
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
      // During a call the same record brings fresh media-server settings.
      return event.record.callID === callID ? [life, { useMedia: event.record.fsConfig }] : [life];
    case 'registered':
      // A server that was started anew knows nothing of the call.
      return [life, { askWhetherRuns: callID }];
    case 'hangUp':
      return [{ phase: 'none', left: callID }];
    case 'refused':
      return [life, { refuse: event.error }];
    default:
      return [life];
  }
}

/** What becomes of the call after an event, and all that is to be done about it. Who is in none any more has left it. */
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
