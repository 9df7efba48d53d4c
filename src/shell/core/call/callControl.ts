import {
  SERVICE_SESSION_ERRORS,
  type CallJoined,
  type CallRole,
  type JoinCallRequest,
  type ServiceSessionError,
} from '../../../protocol/calls.ts';
import { UNREGISTERED_NAME, type Party } from '../../../protocol/connection.ts';
import type { App } from '../app.ts';
import type { Auth } from '../auth/auth.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Dialogs } from '../overlays/dialogs.ts';
import type { Loader } from '../overlays/loader.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Platform } from '../platform.ts';
import type { Router } from '../router/router.ts';
import type { Socket } from '../server/socket.ts';
import type { Storage } from '../storage.ts';
import type { Texts } from '../texts.ts';
import { mediaServerSettings } from './mediaServer.ts';

export interface CallControl {
  /** Empty while no call runs. */
  getCallID(): string;
  getRole(): CallRole;
  setRole(role: CallRole): void;
  /** Enters a running call; the conference page opens when the server confirms it. */
  joinCall(call: Party & { callID: string }): void;
  /** Ends the call here at once, whatever the server does. */
  hangUp(): void;
  establishServiceSession(serviceId: string, password: string): void;
  getCallMembers?(): Party[];
  getIsCadViewerOpen?(): boolean;
  shareScreen?(): Promise<void>;
  /** Before the 3D viewer opens: in a call everybody sees this client's view. */
  startCAD?(): void;
  startModule?(module: string, data: unknown): void;
  /** `machine` is what the call is about. */
  openDialogAndCallUser?(contact: { name?: string; email: string }, machine?: Machine | null): void;
}

export interface Machine {
  _id: string;
}

const LONGEST_WAIT = 30_000;

interface Needs {
  socket: Pick<Socket, 'on' | 'emit'>;
  auth: Pick<Auth, 'isLoggedIn' | 'getCurrentUser' | 'setCurrentUser' | 'getServiceId'>;
  storage: Pick<Storage, 'data' | 'fsConfig' | 'features'>;
  app: Pick<App, 'config' | 'trigger' | 'onEvent'>;
  platform: Pick<Platform, 'getPlatform' | 'iOSVersion'>;
  router: Pick<Router, 'go' | 'current'>;
  texts: Pick<Texts, 't'>;
  loader: Pick<Loader, 'hide' | 'show'>;
  dialogs: Pick<Dialogs, 'cancelAll'>;
  toast: Pick<Toast, 'show'>;
  broadcasts: Pick<Broadcasts, 'send'>;
}

export function createCallControl(needs: Needs): CallControl {
  const { socket, auth, storage, app, platform, router, texts, loader, dialogs, toast, broadcasts } = needs;

  let callID = '';
  let role: CallRole = 'sender';
  let isEstablished = false;
  let joinRequest: JoinCallRequest | undefined;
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
      : { id: auth.getServiceId() ?? '', name: UNREGISTERED_NAME };
  }

  function setRole(next: CallRole) {
    role = next;
    broadcasts.send('callControl:changeRole', next);
  }

  function hangUp() {
    clearTimeout(patience);
    if (!callID) return;
    socket.emit('callControl:callMessage', {
      from: ownParty(),
      callID,
      method: 'BYE',
      module: 'conference',
      body: {},
    });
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
    // Going back later must not lead into the call again.
    await router.go('conference', {}, { replace: true });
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

  socket.on('callControl:callJoined', (joined) => {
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

  socket.on('callControl:terminateCall', (ended) => {
    if (callID && ended.callID === callID) endWith('views.main.text.notification.callEnded');
  });

  socket.on('callControl:notFoundAnymore', () => {
    if (!callID) return;
    endWith('views.main.text.notification.callEnded');
    broadcasts.send('callControl:notFoundAnymore');
  });

  app.onEvent('register', () => {
    if (!callID) return;
    // A server that was started anew knows nothing of the call; a request may have been lost with the line.
    if (isEstablished) socket.emit('callControl:callInformation', { callID });
    else if (joinRequest) socket.emit('callControl:joinCall', joinRequest);
  });
  socket.on('callControl:callInformation', (answer) => {
    if (!callID || (answer.callID ?? callID) !== callID || answer.resultStatus === 'active') return;
    endWith('views.main.text.notification.callEnded');
  });

  socket.on('callControl:serviceSessionRequested', (session) => {
    if (!session.callID || callID) return;
    clearTimeout(patience);
    loader.hide();
    void router.go('JOIN', {
      joinID: `${session.callID}/${session.defaultInvitationID}`,
      role: 'receiver',
      joinPerIntent: null,
      autoJoin: true,
    });
  });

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
      joinRequest = { id: call.id, callID, name: call.name, role };
      socket.emit('callControl:joinCall', joinRequest);
      waitFor(() => endWith('views.provide.alert.couldNotConnect'));
    },

    establishServiceSession(serviceId, password) {
      if (!serviceId || !password) return;
      loader.show(texts.t('views.conference.loader.establishCall'));
      setRole('receiver');
      socket.emit('callControl:establishServiceSession', {
        serviceId,
        password,
        from: ownParty(),
        callerRole: role,
      });
      waitFor(() => refuseServiceSession('unexpectedError'));
    },
  };
}
