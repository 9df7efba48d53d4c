import type { TrainingProgress } from '../../../protocol/training.ts';
import type { UserRecord } from '../../../protocol/user.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { listIn } from '../../../shared/checks/listIn.ts';
import { statusOf } from '../../../shared/requests/RequestError.ts';
import type { ShellBridge } from '../bridge.ts';
import type { Logger } from '../logger.ts';
import type { PlatformService } from '../platform.ts';
import type { RestClient } from '../server/restClient.ts';
import type { SettingsActions } from '../settings/settingsActions.ts';
import { settingsSlice } from '../settings/settingsSlice.ts';
import type { AsyncAction, WidgetsStore } from '../store/store.ts';
import { featuresSlice, meSlice, type Me, type SocketIdentity } from './userSlice.ts';

interface Needs {
  platformService: Pick<PlatformService, 'isHmt1'>;
  shellBridge: Pick<ShellBridge, 'on'>;
  restClient: Pick<RestClient, 'call'>;
  widgetsStore: Pick<WidgetsStore, 'dispatch' | 'getState'>;
  settingsActions: Pick<SettingsActions, 'loadLanguage'>;
  logger: Pick<Logger, 'error'>;
}

const FIRST_RETRY = 2000;
const LAST_RETRY = 60_000;

/** Only the server's 401 ends a sign-in; a lost connection or a failing server does not. */
const isSessionOver = (error: unknown) => statusOf(error) === 401;

/** A proxy may answer with a page of its own, and with a good status. */
function userIn(answer: UserRecord): UserRecord {
  if (typeof fieldsOf(answer)._id !== 'string') throw new Error('The answer is no user.');
  return answer;
}

/** Follows who is signed in and which features the shell offers, and gives the user actions. */
export function createUserActions({
  platformService,
  shellBridge,
  restClient,
  widgetsStore,
  settingsActions,
  logger,
}: Needs) {
  const { dispatch, getState } = widgetsStore;
  /** The user as the shell knows it: stands in while the server can't tell. */
  let handedOver: Partial<UserRecord> = {};
  let loading = new AbortController();

  const updateIsLoggedIn = (isLoggedIn: boolean) => meSlice.action('USER/UPDATE_IS_LOGGED_IN', isLoggedIn);

  function fail(message: string, error: unknown) {
    logger.error(`${message}: ${error}`);
    if (!isSessionOver(error)) return;
    // A token that is kept would count as one that the server has yet to confirm.
    dispatch(settingsSlice.action('SETTINGS/SETTINGS_TOKEN', { token: null }));
    signOut();
  }

  function signOut() {
    loading.abort();
    dispatch(updateIsLoggedIn(false));
  }

  async function useLanguageOf({ role, language }: UserRecord) {
    // Voice glasses hear their own language only, which the shell has kept.
    if (role === 'admin' || !language || platformService.isHmt1()) return;
    try {
      await dispatch(settingsActions.loadLanguage(language, { fallback: true }));
    } catch (error) {
      logger.error(`Failed to import translations with fetched user data: ${error}`);
    }
  }

  let latestProgress: Promise<TrainingProgress[]>;

  /** Asks for the progress. Earlier questions that are still open get the answer to this one. */
  function fetchProgress(signal?: AbortSignal): Promise<TrainingProgress[]> {
    const asked = restClient.call('GET /api/training/me/progress', { signal }).then(listIn);
    const answer = () => (latestProgress === own ? asked : latestProgress);
    const own: Promise<TrainingProgress[]> = asked.then(answer, answer);
    return (latestProgress = own);
  }

  async function load(signal: AbortSignal, retryAfter = FIRST_RETRY): Promise<void> {
    const progress = fetchProgress(signal);
    const [user, teams, trainings] = await Promise.allSettled([
      restClient.call('GET /api/users/me', { signal }).then(userIn),
      restClient.call('GET /api/users/me/teams', { signal }).then(listIn),
      progress,
    ]);
    if (signal.aborted) return;
    if (user.status === 'rejected') fail('Failed to fetch user data', user.reason);
    if (teams.status === 'rejected') fail('Failed to fetch team data', teams.reason);
    if (trainings.status === 'rejected') {
      logger.error(`Failed to fetch training progress data: ${trainings.reason}`);
    }

    const known = { ...(getState().user.me.user ?? handedOver) } as UserRecord;
    const record = user.status === 'fulfilled' ? user.value : known;
    if (!signal.aborted) await useLanguageOf(record);
    if (signal.aborted) return;
    dispatch(userActions.updateUser({ user: record }));
    if (teams.status === 'fulfilled') dispatch(userActions.updateTeams({ teams: teams.value }));
    const isLatest = progress === latestProgress;
    if (record.role !== 'admin' && trainings.status === 'fulfilled' && isLatest) {
      dispatch(userActions.updateTrainingProgress({ trainings: trainings.value }));
    }
    dispatch(updateIsLoggedIn(true));

    if (user.status === 'fulfilled' && teams.status === 'fulfilled') return;
    const retry = setTimeout(load, retryAfter, signal, Math.min(retryAfter * 2, LAST_RETRY));
    signal.addEventListener('abort', () => clearTimeout(retry), { once: true });
  }

  const userActions = {
    updateUser: (payload: Pick<Me, 'user'>) => meSlice.action('USER/RESPONSE_USER', payload),
    updateTeams: (payload: Pick<Me, 'teams'>) => meSlice.action('USER/RESPONSE_TEAMS', payload),
    updateSocketInformation: (payload: { socket: Partial<SocketIdentity> }) =>
      meSlice.action('USER/UPDATE_SOCKET_INFORMATION', payload),
    updateFeatures: (payload: Pick<Me, 'features'>) => meSlice.action('USER/UPDATE_FEATURES', payload),
    updateTrainingProgress: (payload: Pick<Me, 'trainings'>) =>
      meSlice.action('USER/UPDATE_TRAINING_PROGRESS', payload),
    requestUser: (): AsyncAction<Promise<void>> => async (dispatch) => {
      try {
        const user = userIn(await restClient.call('GET /api/users/me'));
        dispatch(userActions.updateUser({ user }));
      } catch (error) {
        fail('Failed to fetch user data', error);
      }
    },
    /** The app may have been open for days, and colleagues have come since. Without an answer the known ones stay. */
    renewTeams: (): AsyncAction<Promise<void>> => async (dispatch) => {
      const { signal } = loading;
      const teams = await restClient
        .call('GET /api/users/me/teams', { signal })
        .then(listIn, () => undefined);
      if (teams && !signal.aborted) dispatch(userActions.updateTeams({ teams }));
    },
    /** The latest request wins; a sign-out ends it. */
    requestUserAndTeams: (): AsyncAction<Promise<void>> => () => {
      loading.abort();
      loading = new AbortController();
      return load(loading.signal);
    },
    /** Tells whether the list is there now. */
    requestTrainingProgress: (): AsyncAction<Promise<boolean>> => async (dispatch) => {
      try {
        dispatch(userActions.updateTrainingProgress({ trainings: await fetchProgress() }));
        return true;
      } catch (error) {
        fail('Failed to fetch training progress data', error);
        return false;
      }
    },
  };

  shellBridge.on('communication:data', ({ isAuthenticated, socketUser }) => {
    if (socketUser) handedOver = socketUser;
    if (isAuthenticated === true) void dispatch(userActions.requestUserAndTeams());
    if (isAuthenticated === false) signOut();
  });
  shellBridge.on('communication:updateuser', () => void dispatch(userActions.requestUserAndTeams()));
  shellBridge.on('auth:reset', signOut);
  shellBridge.on('features-init', (payload) =>
    dispatch(featuresSlice.action('FEATURES/FEATURES_INIT', payload)),
  );

  return userActions;
}

export type UserActions = ReturnType<typeof createUserActions>;
