import {
  SERVICE_SESSION_ERRORS,
  type CallAccess,
  type CallJoined,
  type FsConfig,
  type JoinCallRequest,
  type ServiceSessionError,
} from '../../../protocol/calls.ts';
import type { Party } from '../../../protocol/connection.ts';
import type { App } from '../app.ts';
import type { Auth } from '../auth/auth.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Sound } from '../devices/sound.ts';
import type { Dialogs } from '../overlays/dialogs.ts';
import type { Loader } from '../overlays/loader.ts';
import { ask } from '../overlays/question.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { Router } from '../router/router.ts';
import type { Socket } from '../server/socket.ts';
import type { PageRecords } from '../start/pageRecords.ts';
import type { Storage } from '../storage/storage.ts';
import type { Texts } from '../texts/texts.ts';
import { createCallMedia, type CallMedia } from './callMedia.ts';
import { createCallMessages, type CallMessages } from './callMessages.ts';
import { createCallState, type CallFacts, type EnteredCall } from './callState.ts';
import { createClaims, type Claims } from './claims.ts';
import { createFarewells, type UnheardActions } from './farewells.ts';
import { mediaServerSettings } from './mediaServer.ts';
import { createRinging, type CallRinging } from './ringing.ts';
import type { SessionControl } from './sessionControl.ts';
import { isOutgoing } from './signalling.ts';

export interface CallControl extends CallFacts, CallMedia, CallMessages, CallRinging, Claims {
  /** Enters a running call; the conference page opens when the server confirms it. */
  joinCall(call: Party & EnteredCall): void;
  /** Ends the call here at once, whatever the server does. */
  hangUp(): void;
  /** Says why there is no call any more, until the next one begins. */
  tellEnd(text: string): void;
  /** What the conference screen did last and the server may not have heard: it goes out before the next goodbye. */
  addUnheard(unheard: UnheardActions): void;
  /** A call that the server has ended meanwhile ends here too. */
  askWhetherCallRuns(): void;
  /** Whether some other call can still be entered. Fails when the server says nothing. */
  isCallActive(callID: string): Promise<boolean>;
  establishServiceSession(serviceId: string, password: string): void;
  /** Whether somebody has entered this client's number since the page was loaded. */
  isServiceRequested(): boolean;
  setFSInformation(record: FsConfig): void;
  closeAllSidenavs(): void;
  updateRequestingRecording(isRequestingRecording: boolean): void;
}

const LONGEST_WAIT = 30_000;
const ANSWER_TIME = 10_000;
const JOINING_ERRORS: ServiceSessionError[] = [
  'TooManyCallsOpen',
  'noConnectionToMediaserver',
  'unexpectedError',
];

interface Needs {
  socket: Pick<Socket, 'on' | 'emit' | 'connected'>;
  page: Pick<PageRecords, 'callTrigger'>;
  auth: Pick<Auth, 'isLoggedIn' | 'getCurrentUser' | 'setCurrentUser' | 'getServiceId'>;
  storage: Pick<Storage, 'data' | 'fsConfig' | 'features'>;
  app: Pick<App, 'config' | 'trigger' | 'onEvent' | 'state'>;
  platform: Pick<Platform, 'getPlatform' | 'iOSApp' | 'iOSVersion'>;
  sessionControl: SessionControl;
  captureScreen(isPressed?: boolean): Promise<MediaStream>;
  router: Pick<Router, 'go' | 'current'>;
  texts: Pick<Texts, 't'>;
  loader: Pick<Loader, 'hide' | 'show'>;
  dialogs: Pick<Dialogs, 'cancelAll' | 'show'>;
  toast: Pick<Toast, 'show'>;
  broadcasts: Broadcasts;
  logger: Pick<Logger, 'custom' | 'warn'>;
  sound: Pick<Sound, 'play'>;
}

export function createCallControl(needs: Needs): CallControl {
  const { socket, storage, app, platform, router, texts, loader, dialogs, toast, broadcasts } = needs;
  const call = createCallState(needs);
  const { getCallID, getRole, setRole } = call.facts;
  const { operations: messages, unheard } = createCallMessages(needs, call);
  const claims = createClaims(needs, { ...call.facts, ...messages });
  const { interrupt, ...ringing } = createRinging(needs, { ...call.facts, hangUp });
  const farewells = createFarewells(socket, askWhetherRuns);

  /** Not every server names the call in its answer, but the answers keep the order of the questions. */
  let questions: string[] = [];
  let isEstablished = false;
  let isServiceRequested = false;
  /** The service session whose way in was opened here. The server may tell of it again over the next line. */
  let openedSession = '';
  let joinRequest: JoinCallRequest | undefined;
  /** The page that asked for it. */
  let joinPage: string | undefined;
  /** A confirmation may still be under way when its call was hung up. */
  let leftCallID = '';
  let patience: ReturnType<typeof setTimeout> | undefined;
  let withdrawEnd = () => {};

  function tellEnd(text: string) {
    withdrawEnd = toast.show({ text, icon: 'communication:call_end' });
  }

  const waitFor = (giveUp: () => void) => {
    clearTimeout(patience);
    patience = setTimeout(giveUp, LONGEST_WAIT);
  };

  const isThisCall = (record?: { callID?: string }) =>
    Boolean(record?.callID) && record?.callID === getCallID();

  function askWhetherRuns(callID: string) {
    questions.push(callID);
    socket.emit('callControl:callInformation', { callID });
  }
  socket.on('disconnect', () => {
    questions = [];
  });

  function setFSInformation(record: FsConfig) {
    storage.fsConfig = mediaServerSettings(storage.fsConfig, record, {
      server: storage.data.credentials.hostname,
      iceTimeout: app.config.av?.iceTimeout,
      platform,
    });
    app.trigger('fsconfig');
  }

  function hangUp() {
    clearTimeout(patience);
    if (!getCallID()) return;
    interrupt();
    leftCallID = getCallID();
    farewells.leave({
      callID: leftCallID,
      from: call.facts.getCurrentUserOrId(),
      messages: unheard(),
    });
    // Who has been in it may be called into it again.
    if (isEstablished) openedSession = '';
    isEstablished = false;
    call.reset();
    broadcasts.send('callControl:callEnded', 'callEnded');
  }

  /** For an end that nobody here asked for. */
  function endWith(text: string) {
    hangUp();
    openedSession = '';
    tellEnd(text);
    void router.go(storage.features.state.default.all, {}, { resumes: true });
  }

  // Nobody is taken into a call, with their camera, that they turned away from before the server had let them in.
  router.current.watch(() => {
    if (getCallID() && !isEstablished && router.current.get()?.name !== joinPage) hangUp();
  });

  async function enter(joined: CallJoined, isMultipoint: boolean) {
    // Going back later must not lead into the call again.
    const params = isMultipoint ? { multipointPartnerJoined: true } : {};
    const isWithoutPage = () => getCallID() === joined.callID && router.current.get()?.name !== 'conference';
    const open = () => router.go('conference', params, { replace: true, interrupts: true });
    await open();
    // Somebody may have pressed for another page just then.
    if (isWithoutPage()) await open();
    // Without its page a call could neither be seen nor ended.
    if (isWithoutPage()) hangUp();
  }

  /** These answer the joining, too: nothing else follows then. */
  const endsJoining = (error: ServiceSessionError) =>
    JOINING_ERRORS.includes(error) && Boolean(getCallID()) && !isEstablished;

  function refuseServiceSession(error: ServiceSessionError) {
    loader.hide();
    if (!getCallID()) {
      clearTimeout(patience);
      setRole('sender');
    }
    broadcasts.send(`callControl:${error}`);
  }

  function takeCall(joined: CallJoined, isMultipoint: boolean) {
    const callID = joined?.callID;
    if (!callID || !joined.fsConfig || callID === leftCallID) return;
    if (getCallID() && callID !== getCallID()) return;
    clearTimeout(patience);
    farewells.forget(callID);
    setFSInformation(joined.fsConfig);
    // During a call the same record brings fresh media-server settings.
    if (isEstablished) return;

    call.enter(joined);
    withdrawEnd();
    isEstablished = true;
    if (isMultipoint) setRole('receiver');
    dialogs.cancelAll();
    loader.hide();
    broadcasts.send('callControl:callEstablished', joined);
    if (getCallID()) void enter(joined, isMultipoint);
  }

  socket.on('callControl:callJoined', (joined) => takeCall(joined, false));
  socket.on('callControl:multipointCallJoined', (joined) => takeCall(joined, true));
  ringing.ringing.watch(() => {
    const { phase } = ringing.ringing.get();
    if (phase !== 'idle' && phase !== 'unwanted') withdrawEnd();
    if (phase !== 'accepted') return;
    // Who was rung back into a call wants it again. The line that rang has heard every goodbye.
    leftCallID = '';
    farewells.forget();
  });

  socket.on('callControl:userJoined', (news) => {
    if (!isThisCall(news)) return;
    call.setMembers(news.participants);
    broadcasts.send('callControl:userJoined', news);
  });
  socket.on('callControl:userReconnected', (news) => {
    if (!isThisCall(news)) return;
    call.setMembers(news.participants);
    broadcasts.send('callControl:userReconnected', news);
  });
  socket.on('callControl:userDisconnect', (news) => broadcasts.send('callControl:userDisconnect', news));
  socket.on('callControl:MESSAGE:recordingOptIn', (message) => {
    broadcasts.send('callControl:MESSAGE:recordingOptIn', message);
  });

  socket.on('callControl:terminateCall', (ended) => {
    if (isThisCall(ended)) endWith('views.main.text.notification.callEnded');
  });

  socket.on('callControl:notFoundAnymore', () => {
    if (!getCallID()) return;
    endWith('views.main.text.notification.callEnded');
    broadcasts.send('callControl:notFoundAnymore');
  });

  // The others must hear who has left, and the server believes only the member themselves.
  broadcasts.on('AUTH:SIGNING_OUT', hangUp);
  // Nobody can repeat a goodbye for somebody else, and the next person finds no trace of them.
  broadcasts.on('AUTH:RESET', () => farewells.forget());

  app.onEvent('register', () => {
    farewells.repeat();
    const callID = getCallID();
    if (!callID) return;
    // A server that was started anew knows nothing of the call; a request may have been lost with the line.
    if (isEstablished) askWhetherRuns(callID);
    else if (joinRequest) socket.emit('callControl:joinCall', joinRequest);
  });
  socket.on('callControl:callInformation', (answer) => {
    const asked = questions.shift();
    const callID = answer.callID ?? asked;
    broadcasts.send('callControl:callInformation', { ...answer, callID });
    if (farewells.isAnswered(callID) || answer.resultStatus !== 'ended') return;
    if (isThisCall({ callID })) endWith('views.main.text.notification.callEnded');
  });

  async function openSession({ callID, defaultInvitationID }: CallAccess) {
    const way = {
      joinID: `${callID}/${defaultInvitationID}`,
      role: 'receiver',
      joinPerIntent: null,
      autoJoin: true,
    };
    if (await router.go('JOIN', way)) openedSession = callID;
  }

  socket.on('callControl:serviceSessionRequested', (session) => {
    if (!session.callID || getCallID()) return;
    // Whoever has gone back from it is not brought in again.
    const isKnown = session.isRepeated && session.callID === openedSession;
    if (isKnown && router.current.get()?.name !== 'JOIN') return;
    clearTimeout(patience);
    loader.hide();
    isServiceRequested = true;
    void openSession(session);
    broadcasts.send('callControl:serviceSessionRequested');
  });

  const tellOfTooManyCalls = () => {
    const text = (key: string) => texts.t(`systemMessages.tooManyCallsOpen.${key}`);
    const alert = {
      title: text('text.tooManyCallsOpen'),
      text: text('text.thereAreCurrentyTooManyOpenCalls'),
      ok: text('button.cancel'),
    };
    ask(dialogs, alert, { clickOutsideToClose: true }).catch(() => {});
  };

  for (const error of SERVICE_SESSION_ERRORS) {
    socket.on(`callControl:${error}`, () => {
      const isForRinging = isOutgoing(ringing.ringing.get());
      if (endsJoining(error)) endWith('views.provide.alert.couldNotConnect');
      refuseServiceSession(error);
      if (error !== 'TooManyCallsOpen') return;
      // The embedded screen of these pages says itself why there is no service session.
      const isSaidThere = ['GET_SERVICE', 'PROVIDE_SERVICE'].includes(router.current.get()?.name ?? '');
      if (isForRinging || !isSaidThere) tellOfTooManyCalls();
    });
  }

  return {
    ...call.facts,
    ...messages,
    ...claims,
    ...createCallMedia(needs, { ...call.facts, ...messages, ...claims }),
    ...ringing,
    hangUp,
    tellEnd,
    addUnheard: farewells.addUnheard,
    askWhetherCallRuns: () => askWhetherRuns(getCallID()),
    isCallActive(callID) {
      const life = new AbortController();
      const limit = setTimeout(
        () => life.abort(new Error('Nobody knows whether the call runs.')),
        ANSWER_TIME,
      );
      return new Promise<boolean>((resolve, reject) => {
        life.signal.addEventListener('abort', () => reject(life.signal.reason));
        const hear = (answer: { callID?: string; resultStatus?: string }) => {
          if (answer.callID === callID) resolve(answer.resultStatus === 'active');
        };
        broadcasts.on('callControl:callInformation', hear, life);
        askWhetherRuns(callID);
      }).finally(() => {
        clearTimeout(limit);
        life.abort();
      });
    },
    setFSInformation,

    closeAllSidenavs() {
      broadcasts.send('SIDENAVIGATION:ACTION:CLOSE');
      broadcasts.send('notification:center:close');
      broadcasts.send('sidenavConference:close');
    },

    updateRequestingRecording(isRequestingRecording) {
      socket.emit('callControl:updateRequestingRecording', { callID: getCallID(), isRequestingRecording });
    },

    joinCall({ id, name, ...entered }) {
      call.enter(entered);
      interrupt();
      isEstablished = false;
      leftCallID = '';
      farewells.forget(entered.callID);
      joinRequest = { id, callID: entered.callID, name, role: getRole() };
      joinPage = router.current.get()?.name;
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
        from: call.facts.getCurrentUserOrId(),
        callerRole: getRole(),
      });
      waitFor(() => refuseServiceSession('unexpectedError'));
    },
    isServiceRequested: () => isServiceRequested,
  };
}
