import {
  SERVICE_SESSION_ERRORS,
  type CalledAgain,
  type ServiceSessionError,
} from '../../../../protocol/calls.ts';
import { createRequestNames } from '../../../../shared/requests/requestNames.ts';
import type { RestClient } from '../../../app/server/restClient.ts';
import type { SocketService } from '../../../app/server/socketService.ts';
import type { AsyncAction, WidgetsStore } from '../../../app/store/store.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createWantedCall } from '../join/wantedCall.ts';
import { remoteServiceLocalSlice } from './lastUsed.ts';
import { isChannelOn } from './provideRules.ts';
import { remoteServiceSlice, type FeedbackType } from './remoteServiceSlice.ts';

const LONGEST_WAIT = 30_000;

/** The server may say what became of the ringing; a refusal alone says less. */
const FEEDBACK: Record<ServiceSessionError, FeedbackType> & Partial<Record<CalledAgain, FeedbackType>> = {
  declined: 'declined',
  unanswered: 'unanswered',
  unreachable: 'notThere',
  wrongCombination: 'wrongCombination',
  TooManyCallsOpen: 'tooManyCallsOpen',
  ActionNotPermitted: 'notPermitted',
  userIsBusy: 'busy',
  unexpectedError: 'unexpectedError',
  noConnectionToMediaserver: 'noConnectionToMediaserver',
};

interface Needs {
  socketService: Pick<SocketService, 'on' | 'emit' | 'isConnected'>;
  restClient: Pick<RestClient, 'call'>;
  widgetsStore: Pick<WidgetsStore, 'dispatch' | 'getState'>;
  service: Widgets['service'];
}

/** How an expert begins a session. The answer to a good number and password is the shell's: it opens the join page. */
export function createServiceSessions({ socketService, restClient, widgetsStore, service }: Needs) {
  const { dispatch, getState } = widgetsStore;
  const requestNames = createRequestNames();
  let patience: ReturnType<typeof setTimeout> | undefined;

  function refuse(feedback: FeedbackType) {
    clearTimeout(patience);
    dispatch(remoteServiceSlice.action('REMOTE_SERVICE/AN_ERROR_HAS_OCCURED', feedback));
  }

  for (const error of SERVICE_SESSION_ERRORS) {
    socketService.on(`callControl:${error}`, (refusal) => {
      // The shell gets the same errors when it rings somebody.
      if (remoteServiceSlice.of(getState()).establishingConnection)
        refuse(FEEDBACK[refusal?.answer ?? error] ?? FEEDBACK[error]);
    });
  }
  function finish() {
    clearTimeout(patience);
    dispatch(remoteServiceSlice.action('REMOTE_SERVICE/RESET_SERVICE_CONNECT'));
  }
  socketService.on('callControl:CALLSTARTED', finish);
  // The shell opens the session. This event also reaches the customer whose number was entered.
  socketService.on('callControl:serviceSessionRequested', () => {
    if (remoteServiceSlice.of(getState()).establishingConnection) finish();
  });

  return {
    /** Asks for a session with the client that owns the number in the form. */
    provideServiceConnect: (): AsyncAction => (dispatch, getState) => {
      const { provideInformation, callInformation, invitations } = remoteServiceSlice.of(getState());
      const { servicenumber: serviceId, password } = provideInformation;
      dispatch(remoteServiceSlice.action('REMOTE_SERVICE/PROVIDE_SERVICE_CONNECT'));
      // A request that waits for the connection would start the call when nobody expects it any more.
      if (!socketService.isConnected) return refuse('unreachable');
      dispatch(remoteServiceLocalSlice.action('REMOTE_SERVICE/PUSH_TO_LOCAL', { serviceId, invitations }));
      socketService.emit('callControl:establishServiceSession', {
        serviceId,
        password,
        callInformation,
        invitations,
        callerRole: 'receiver',
      });
      clearTimeout(patience);
      patience = setTimeout(refuse, LONGEST_WAIT, 'unanswered');
    },

    /** Creates a session that others enter by its link; returns the route of its join screen. */
    createServiceSession: (): AsyncAction<Promise<string>> => async (_, getState) => {
      const { callInformation, invitations } = remoteServiceSlice.of(getState());
      const callData = { ...callInformation, invitations };
      const { callID, defaultInvitationID } = await restClient.call('POST /api/v1/calls', {
        query: { userId: getState().user.me.user?._id },
        body: { participants: [], obj: true, callData, uuid: requestNames.of(JSON.stringify(callData)) },
      });
      requestNames.answered();
      service(createWantedCall).want(callID);
      finish();
      return `/join/${callID}/${defaultInvitationID}`;
    },

    /** An empty search clears the results; one that fails, or is given up by `signal`, leaves them. */
    requestContacts:
      (
        { search, limit }: { search: string; limit: number },
        signal: AbortSignal,
      ): AsyncAction<Promise<boolean>> =>
      async (dispatch) => {
        const query = { search, limit, field: 'name, email' };
        const contacts = search
          ? await restClient.call('GET /api/users/me/contacts/', { query, signal }).catch(() => null)
          : [];
        if (signal.aborted || !Array.isArray(contacts)) return false;
        dispatch(remoteServiceSlice.action('REMOTE_SERVICE/RESPONSE_CONTACTS', { contacts, search }));
        return true;
      },

    /** Forgets the last invitations by a channel that the installation no longer offers. */
    requestLocalContacts: (): AsyncAction => (dispatch, getState) => {
      const contacts = remoteServiceLocalSlice
        .of(getState())
        .lastUsedContacts.filter(({ type }) => isChannelOn(getState().settings.remoteService, type));
      dispatch(remoteServiceLocalSlice.action('REMOTE_SERVICE/RESPONSE_LOCAL_CONTACTS', { contacts }));
    },
  };
}
