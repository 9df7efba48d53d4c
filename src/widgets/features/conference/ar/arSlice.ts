import type {
  ArConfig,
  ArJoinRequest,
  ArResponse,
  ArState,
  ArStateComplete,
  ArStatePartial,
} from '../../../../protocol/ar.ts';
import { slice } from '../../../app/store/slice.ts';
import { setByPath } from '../conferenceSlice.ts';

/** The state that only this client knows. A state that comes from the server doesn't change it. */
interface Own {
  roomID: string;
  config?: ArConfig;
  responseAction?: ArResponse;
  /** This client's sessions are closing, to make room for the native view. */
  isStartingAR: boolean;
}

export type ArSlice = ArState & Own & { version: number };

const OFF: ArState = { participants: [], hasEnded: false, flags: [], status: 'off', activeParticipant: {} };
const initial: ArSlice = { ...OFF, roomID: '0', version: 0, isStartingAR: false };

function withTold(
  { roomID, config, responseAction, isStartingAR }: Own,
  told: ArState,
  version: number,
): ArSlice {
  const flags = Array.isArray(told.flags) ? told.flags.filter(Boolean) : [];
  return { ...OFF, ...told, flags, roomID, config, responseAction, isStartingAR, version };
}

export const arSlice = slice('ar', initial, {
  AR_STATE_COMPLETE: (held, { version, state }: ArStateComplete) => withTold(held, state, version),
  AR_STATE_PARTIAL: (held, { version, stateUpdates }: ArStatePartial) =>
    withTold(
      held,
      stateUpdates.reduce((next, { path, valueNew }) => setByPath(next, path, valueNew), held),
      version,
    ),
  JOIN_ARSTATE: (held, { roomID }: ArJoinRequest) => ({ ...held, roomID }),
  AR_RESPONSE_ACTION: (held, responseAction: ArResponse) => ({ ...held, responseAction }),
  AR_UPDATE_CONFIG: (held, config: ArConfig | undefined) => ({ ...held, config }),
  AR_STARTING: (held, isStartingAR: boolean) => ({ ...held, isStartingAR }),
  AR_RESET: () => initial,
});
