import type { DeliveredAction } from '../../../protocol/conference.ts';
import type { ScheduledCall, SchedulingConfig } from '../../../protocol/sessions.ts';
import { pause } from '../../../shared/pause.ts';
import type { ShellBridge } from '../../app/bridge.ts';
import type { Logger } from '../../app/logger.ts';
import type { PlatformService } from '../../app/platform.ts';
import { RestError, type RestClient } from '../../app/restClient.ts';
import type { SettingsActions } from '../../app/settingsActions.ts';
import type { SocketService } from '../../app/socketService.ts';
import type { WidgetsStore } from '../../app/store.ts';
import type { UserActions } from '../../app/userActions.ts';
import { UNREGISTERED } from '../../app/userSlice.ts';
import type { ConferenceService } from '../conference/conference.ts';
import {
  entryAtOnce,
  entryFromLobby,
  firstPreferences,
  isOver,
  possiblePreferences,
  type Entry,
  type Visitor,
} from './joinRules.ts';
import type { InvitedCall, JoinRequest } from './joinSlice.ts';

const LONGEST_WAIT = 30_000;
const STATUS_EVERY = 2000;
const RETRY_DELAY = 1000;

interface Needs {
  restClient: Pick<RestClient, 'get'>;
  socketService: Pick<SocketService, 'on' | 'emit'>;
  shellBridge: Pick<ShellBridge, 'send'>;
  conference: Pick<ConferenceService, 'sendConferenceAction' | 'addConferenceInformation' | 'received'>;
  widgetsStore: Pick<WidgetsStore, 'dispatch' | 'getState'>;
  settingsActions: Pick<SettingsActions, 'saveMediaPreferences'>;
  userActions: Pick<UserActions, 'updateSocketInformation'>;
  platformService: Pick<PlatformService, 'isSmartGlasses'>;
  logger: Pick<Logger, 'error'>;
}

/** One invitation to one call, as the address of the join screen names it. */
interface Invitation {
  callID: string;
  inviteID: string;
}

/** The way into a call: looks at the call, enters it at once or from the lobby, and follows what the server says. */
export function createJoining({
  restClient,
  socketService,
  shellBridge,
  conference,
  widgetsStore: { dispatch, getState },
  settingsActions,
  userActions,
  platformService,
  logger,
}: Needs) {
  let patience: ReturnType<typeof setTimeout> | undefined;
  let lastEntry: Entry | undefined;

  const visitor = (): Visitor => ({
    user: getState().user.me.user,
    serviceID: getState().settings.serviceID,
    isSmartGlasses: platformService.isSmartGlasses(),
  });

  function follow(request: JoinRequest) {
    clearTimeout(patience);
    dispatch({ type: 'JOIN_REQUEST', payload: request });
    // People may take their time; the server may not.
    if (request === 'entering') patience = setTimeout(follow, LONGEST_WAIT, 'unanswered');
  }

  const request = ({ params }: Entry) =>
    conference.sendConferenceAction({ name: 'join_request', params, destination: 'me' });
  const withdraw = () =>
    conference.sendConferenceAction({ name: 'join_cancel', params: {}, destination: 'me' });

  function enter(entry: Entry) {
    lastEntry = entry;
    follow(entry.asks ? 'asking' : 'entering');
    request(entry);
  }

  /** The server tells of changes only to those who asked lately. */
  function watchStatus(invitation: Invitation, signal: AbortSignal) {
    const ask = () => {
      if (document.visibilityState === 'visible') {
        socketService.emit('scheduling:request-status', invitation);
      }
    };
    ask();
    const poll = setInterval(ask, STATUS_EVERY);
    signal.addEventListener('abort', () => clearInterval(poll), { once: true });
  }

  async function fetchCall({ callID, inviteID }: Invitation, signal: AbortSignal): Promise<InvitedCall> {
    const path = [callID, inviteID].map(encodeURIComponent).join('/');
    const [call, configuration] = await Promise.all([
      restClient.get<ScheduledCall>(`callControl-scheduling/invitation/${path}`, { signal }),
      restClient.get<SchedulingConfig>('callControl-scheduling/get/config', { signal }),
    ]);
    return { ...call.data, config: configuration.data.join };
  }

  /** Who is called has no link to open again, so a line that breaks at this moment gets time to come back. */
  async function fetchPatiently(invitation: Invitation, signal: AbortSignal): Promise<InvitedCall> {
    const end = Date.now() + LONGEST_WAIT;
    for (;;) {
      try {
        return await fetchCall(invitation, signal);
      } catch (error) {
        const isAnswered = error instanceof RestError && error.response;
        if (isAnswered || signal.aborted || Date.now() > end) throw error;
        await pause(RETRY_DELAY);
      }
    }
  }

  conference.received.on('join_response', ({ params }: DeliveredAction) => {
    follow(params.isAllowedToJoin === true ? 'admitted' : 'denied');
  });
  // The request, or its answer, may have been lost with the connection.
  socketService.on('connection:registered', () => {
    const isWaiting = ['asking', 'entering'].includes(getState().join.request);
    if (lastEntry && isWaiting) request(lastEntry);
  });
  socketService.on('scheduling:call-information', (news) =>
    dispatch({ type: 'CALL_INFORMATION', payload: news }),
  );
  socketService.on('scheduling:activate-call', (news) => dispatch({ type: 'CALL_ACTIVATE', payload: news }));
  socketService.on('scheduling:call-ended', ({ callID }) =>
    dispatch({ type: 'CALL_HAS_ENDED', payload: callID }),
  );

  return {
    /** Enters the call, or shows it to those who decide in the lobby. */
    async requestCall(invitation: Invitation, signal: AbortSignal): Promise<void> {
      clearTimeout(patience);
      dispatch({ type: 'REQUEST_CALL' });
      conference.addConferenceInformation({ callID: invitation.callID });
      try {
        const call = await fetchPatiently(invitation, signal);
        if (signal.aborted) return;
        conference.addConferenceInformation({ inviteID: call.defaultInvitationID });
        dispatch(settingsActions.saveMediaPreferences(firstPreferences(call, visitor())));
        const entry = isOver(call, Date.now()) ? null : entryAtOnce(call, visitor());
        if (entry) return enter(entry);
        dispatch({ type: 'RESPONSE_CALL', payload: { call } });
        watchStatus(invitation, signal);
      } catch (error) {
        if (signal.aborted) return;
        logger.error('The call cannot be shown.', error);
        const status = error instanceof RestError ? error.response?.status : undefined;
        dispatch({ type: 'RESPONSE_CALL', payload: { error: status ?? 0 } });
      }
    },

    /** The lobby's button. Guests are known by their service number and the name that they give. */
    joinFromLobby(inviteID: string, guestName: string) {
      const { join, settings } = getState();
      if (!join.call) return;
      const me = visitor();
      if (!me.user) {
        const socket = { id: me.serviceID, name: guestName.trim() || UNREGISTERED.name };
        dispatch(userActions.updateSocketInformation({ socket }));
      }
      dispatch(settingsActions.saveMediaPreferences(possiblePreferences(settings, join.call)));
      enter(entryFromLobby(join.call, inviteID, me));
    },

    joinCancel() {
      withdraw();
      follow('none');
    },

    joinLeave() {
      withdraw();
      shellBridge.send('redirect-to-dashboard', {});
    },
  };
}

export type Joining = ReturnType<typeof createJoining>;
