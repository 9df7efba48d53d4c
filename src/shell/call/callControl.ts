import { SERVICE_SESSION_ERRORS } from '../../protocol/calls.ts';
import type {
  CallJoined,
  CallMessage,
  CallRole,
  JoinCallRequest,
  ServiceSessionError,
  ServiceSessionRequest,
} from '../../protocol/calls.ts';
import type { Party } from '../../protocol/connection.ts';
import type {
  App,
  Auth,
  Broadcasts,
  CallControl,
  Dialogs,
  Loader,
  Platform,
  Router,
  Socket,
  Storage,
  Texts,
  Toast,
} from '../core/services.ts';
import { mediaServerSettings } from './mediaServer.ts';

const LONGEST_WAIT = 30_000;

interface Needs {
  socket: Pick<Socket, 'on' | 'emit'>;
  auth: Pick<Auth, 'isLoggedIn' | 'getCurrentUser' | 'setCurrentUser' | 'getServiceId'>;
  storage: Pick<Storage, 'data' | 'fsConfig' | 'features'>;
  app: Pick<App, 'config' | 'trigger' | 'onEvent'>;
  platform: Pick<Platform, 'getPlatform' | 'iOSVersion'>;
  router: Pick<Router, 'go' | 'current'>;
  texts: Pick<Texts, 't'>;
  loader: Loader;
  dialogs: Pick<Dialogs, 'cancelAll'>;
  toast: Pick<Toast, 'show'>;
  broadcasts: Pick<Broadcasts, 'send'>;
}

export function createCallControl(needs: Needs): CallControl {
  const { socket, auth, storage, app, platform, router, texts, loader, dialogs, toast, broadcasts } = needs;

  let callID = '';
  let role: CallRole = 'sender';
  let isEstablished = false;
  /** A confirmation may still be under way when its call was hung up. */
  let leftCallID = '';
  let patience: ReturnType<typeof setTimeout> | undefined;

  const waitFor = (giveUp: () => void) => {
    clearTimeout(patience);
    patience = setTimeout(giveUp, LONGEST_WAIT);
  };

  /** Who speaks: the signed-in user, the guest as the join page named them, or this client's number. */
  function ownParty(): Party {
    const { email, name } = auth.getCurrentUser();
    return auth.isLoggedIn() || callID
      ? { id: email ?? '', name: name ?? '' }
      : { id: auth.getServiceId() ?? '', name: 'Unregistered User' };
  }

  function setRole(next: CallRole) {
    role = next;
    broadcasts.send('callControl:changeRole', next);
  }

  function hangUp() {
    clearTimeout(patience);
    if (!callID) return;
    const goodbye: CallMessage = { from: ownParty(), callID, method: 'BYE', module: 'conference', body: {} };
    socket.emit('callControl:callMessage', goodbye);
    leftCallID = callID;
    callID = '';
    isEstablished = false;
    if (!auth.isLoggedIn()) auth.setCurrentUser({});
    setRole('sender');
    broadcasts.send('callControl:callEnded', 'callEnded');
  }

  /** For an end that nobody here asked for. */
  function endWith(text: string) {
    hangUp();
    toast.show({ text, icon: 'communication:call_end' });
    void router.go(storage.features.state.default.all);
  }

  async function enter(joined: CallJoined) {
    await router.go('conference');
    // Without its page a call could neither be seen nor ended.
    if (callID === joined.callID && router.current.get()?.name !== 'conference') hangUp();
  }

  function refuseServiceSession(error: ServiceSessionError) {
    loader.hide();
    if (!callID) {
      clearTimeout(patience);
      setRole('sender');
    }
    broadcasts.send(`callControl:${error}`);
  }

  socket.on('callControl:callJoined', (joined: CallJoined) => {
    if (!joined.callID || joined.callID === leftCallID) return;
    clearTimeout(patience);
    storage.fsConfig = mediaServerSettings(storage.fsConfig, joined.fsConfig, {
      server: storage.data.credentials.hostname,
      iceTimeout: app.config.av?.iceTimeout,
      platform,
    });
    app.trigger('fsconfig');
    // During a call the same record brings fresh media-server settings.
    if (isEstablished && joined.callID === callID) return;

    callID = joined.callID;
    isEstablished = true;
    dialogs.cancelAll();
    loader.hide();
    broadcasts.send('callControl:callEstablished', joined);
    void enter(joined);
  });

  socket.on('callControl:terminateCall', (ended: { callID: string }) => {
    if (callID && ended.callID === callID) endWith('views.main.text.notification.callEnded');
  });

  socket.on('callControl:notFoundAnymore', () => {
    if (!callID) return;
    endWith('views.main.text.notification.callEnded');
    broadcasts.send('callControl:notFoundAnymore');
  });

  // A server that was started anew knows nothing of the call.
  app.onEvent('register', () => {
    if (callID) socket.emit('callControl:callInformation', { callID });
  });
  socket.on('callControl:callInformation', (answer: { callID?: string; resultStatus?: string }) => {
    if (!callID || (answer.callID ?? callID) !== callID || answer.resultStatus === 'active') return;
    endWith('views.main.text.notification.callEnded');
  });

  socket.on(
    'callControl:serviceSessionRequested',
    (session: { callID?: string; defaultInvitationID: string }) => {
      if (!session.callID || callID) return;
      clearTimeout(patience);
      loader.hide();
      void router.go('JOIN', {
        joinID: `${session.callID}/${session.defaultInvitationID}`,
        role: 'receiver',
        joinPerIntent: null,
        autoJoin: true,
      });
    },
  );

  for (const error of SERVICE_SESSION_ERRORS) {
    socket.on(`callControl:${error}`, () => refuseServiceSession(error));
  }

  return {
    getCallID: () => callID,
    getRole: () => role,
    setRole,
    hangUp,

    joinCall(call) {
      callID = call.callID;
      isEstablished = false;
      leftCallID = '';
      const request: JoinCallRequest = { id: call.id, callID, name: call.name, role };
      socket.emit('callControl:joinCall', request);
      waitFor(() => endWith('views.provide.alert.couldNotConnect'));
    },

    establishServiceSession(serviceId, password) {
      if (!serviceId || !password) return;
      loader.show(texts.t('views.conference.loader.establishCall'));
      setRole('receiver');
      const request: ServiceSessionRequest = { serviceId, password, from: ownParty(), callerRole: role };
      socket.emit('callControl:establishServiceSession', request);
      waitFor(() => refuseServiceSession('unexpectedError'));
    },
  };
}
