import type { FeatureList } from '../../../protocol/bridge.ts';
import { UNREGISTERED_NAME } from '../../../protocol/connection.ts';
import type { TrainingProgress } from '../../../protocol/training.ts';
import type { TeamRecord, UserRecord } from '../../../protocol/user.ts';
import { admitsRole } from '../../../shared/rules/admission.ts';
import { sets, slice } from '../store/slice.ts';

/** The sender of this frame's socket messages. */
export interface SocketIdentity {
  id: string | null;
  name: string;
}

export const UNREGISTERED: SocketIdentity = { id: null, name: UNREGISTERED_NAME };

export interface Me {
  user: UserRecord | null;
  teams: TeamRecord[];
  socket: SocketIdentity;
  features: Record<string, unknown> | null;
  /** Absent until the server has told it. A trainer's list holds other people's entries too. */
  trainings?: TrainingProgress[];
  /** Null until it is known. */
  isLoggedIn: boolean | null;
}

const initialMe: Me = { user: null, teams: [], socket: UNREGISTERED, features: null, isLoggedIn: null };

export const meSlice = slice('user.me', initialMe, {
  'USER/RESPONSE_USER': sets<Me, 'user'>,
  'USER/RESPONSE_TEAMS': sets<Me, 'teams'>,
  'USER/UPDATE_FEATURES': sets<Me, 'features'>,
  'USER/UPDATE_TRAINING_PROGRESS': sets<Me, 'trainings'>,
  'USER/UPDATE_SOCKET_INFORMATION': (state, { socket }: { socket: Partial<SocketIdentity> }) => ({
    ...state,
    socket: { ...state.socket, ...socket },
  }),
  /** Nothing of who signs out is left for the next one. */
  'USER/UPDATE_IS_LOGGED_IN': (state, isLoggedIn: boolean) => ({
    ...state,
    isLoggedIn,
    ...(!isLoggedIn && { user: null, teams: [], trainings: undefined }),
  }),
});

const noFeatures: FeatureList = { enabled: {}, optional: {} };

export const featuresSlice = slice('features', noFeatures, {
  'FEATURES/FEATURES_INIT': (state, { featureList }: { featureList: Partial<FeatureList> }) => ({
    ...state,
    ...featureList,
  }),
});

/** Whether the user's team has a feature: its optional list counts before the common one. */
export const isFeatureEnabled = ({ enabled, optional }: FeatureList, id: string): boolean =>
  Boolean((optional[id] ?? enabled[id])?.isEnabled);

/** Whether the shell opens a feature for who is signed in: some are for certain roles. */
export function isOpenToUser(
  { features, user }: { features: FeatureList; user: { me: Pick<Me, 'user'> } },
  id: string,
): boolean {
  const { hasToBeRole } = features.optional[id] ?? features.enabled[id] ?? {};
  const person = user.me.user;
  return person?.role !== undefined && isFeatureEnabled(features, id) && admitsRole(hasToBeRole, person);
}
