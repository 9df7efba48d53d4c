import type { JoinInformation, ScheduledCall, SchedulingConfig } from '../../../../protocol/sessions.ts';
import { slice } from '../../../app/store/slice.ts';

type JoinConfig = SchedulingConfig['join'];

/** A call as its invitation shows it. */
export interface InvitedCall extends ScheduledCall {
  config?: JoinConfig;
}

/** How far the request to enter is; after "admitted" the shell takes over. */
export type JoinRequest =
  | 'none'
  /** The call could not be fetched, and is asked for again. */
  | 'retrying'
  /** The server answers it. */
  | 'entering'
  /** Somebody in the call answers it. */
  | 'asking'
  | 'admitted'
  | 'denied'
  /** The call is still to open, and nobody is there who could let them in. */
  | 'tooEarly'
  /** Everybody left before it was answered. */
  | 'deserted'
  | 'unanswered';

export interface Join {
  /** Null until it is fetched and waits in the lobby. */
  call: InvitedCall | null;
  /** Why it can't be shown; `status` is that of the server's answer. */
  error: { status?: number; message: string } | null;
  request: JoinRequest;
  acceptedRecording: boolean;
}

interface CallEvent {
  callID?: string;
  joinInformation?: JoinInformation;
}

const initial: Join = { call: null, error: null, request: 'none', acceptedRecording: false };

/** Changes the call on screen; news of another call leave it alone. */
function withNews(
  state: Join,
  { callID, joinInformation }: CallEvent,
  change: Partial<InvitedCall> = {},
): Join {
  const { call } = state;
  if (!call || (callID && callID !== call.callID)) return state;
  const merged = { ...call.joinInformation, ...joinInformation };
  return { ...state, call: { ...call, ...change, joinInformation: merged } };
}

export const joinSlice = slice('join', initial, {
  REQUEST_CALL: () => initial,
  RESPONSE_CALL: (state, { call = null, error = null }: Partial<Join>) => ({ ...state, call, error }),
  CALL_INFORMATION: (state, news: CallEvent) => withNews(state, news),
  CALL_ACTIVATE: (state, news: CallEvent) => withNews(state, news, { isActive: true }),
  CALL_HAS_ENDED: (state, callID: string) => withNews(state, { callID }, { isActive: false }),
  JOIN_REQUEST: (state, request: JoinRequest) => ({ ...state, request }),
  ACCEPT_RECORDING: (state) => ({ ...state, acceptedRecording: true }),
});
