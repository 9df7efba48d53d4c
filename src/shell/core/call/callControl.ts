import {
  SERVICE_SESSION_ERRORS,
  type CallAccess,
  type CallJoined,
  type FsConfig,
} from '../../../protocol/calls.ts';
import type { Party } from '../../../protocol/connection.ts';
import type { Line } from '../../../shared/line.ts';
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
import { createCallInquiries } from './callInquiries.ts';
import {
  callOf,
  liveOn,
  TIME_LIMITS,
  type CallEffect,
  type CallEvent,
  type EnteredCall,
} from './callLife.ts';
import { createCallMedia, type CallMedia } from './callMedia.ts';
import { createCallMessages, type CallMessages } from './callMessages.ts';
import { createCallState, type CallFacts } from './callState.ts';
import { createClaims, type Claims } from './claims.ts';
import { createLeftCalls, type UnheardActions } from './leftCalls.ts';
import { mediaServerSettings } from './mediaServer.ts';
import { createRinging, type CallRinging } from './ringing.ts';
import type { SessionControl } from './sessionControl.ts';
import { isOutgoing, isQuiet } from './signalling.ts';

export interface CallControl extends CallFacts, CallMedia, CallMessages, CallRinging, Claims {
  /** Enters a running call; the conference page opens when the server confirms it. */
  joinCall(call: Party & EnteredCall): void;
  /** Ends the call here at once, whatever the server does. */
  hangUp(): void;
  /** Shows why the call is over, until the next one begins. `lastWord` follows it, such as where a recording was kept. */
  tellEnd(text: string, lastWord?: string): void;
  /**
   * Takes the latest actions of the conference screen, which the server may not have heard. They are sent again before
   * the hang-up.
   */
  addUnheard(unheard: UnheardActions): void;
  /** Ends the call here, too, if the server has ended it meanwhile. */
  askWhetherCallRuns(): void;
  /** A call rings, is being accepted or runs: nothing may cover it or reload the page. */
  isCallUnderWay(): boolean;
  /** Whether some other call can still be entered. Fails when the server says nothing. */
  isCallActive(callID: string): Promise<boolean>;
  establishServiceSession(serviceId: string, password: string): void;
  /** Whether somebody has entered this client's number since the page was loaded. */
  isServiceRequested(): boolean;
  setFSInformation(record: FsConfig): void;
  closeAllSidenavs(): void;
  updateRequestingRecording(isRequestingRecording: boolean): void;
}

interface Needs {
  socket: Pick<Socket, 'on' | 'emit' | 'connected'>;
  page: Pick<PageRecords, 'callTrigger'>;
  auth: Pick<Auth, 'isLoggedIn' | 'getCurrentUser' | 'setCurrentUser' | 'getServiceId'>;
  storage: Pick<Storage, 'data' | 'fsConfig' | 'features'>;
  app: Pick<App, 'config' | 'trigger' | 'state'>;
  line: Line;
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

/** Passes each event of the call to `liveOn`, and carries out the effects that it returns. */
export function createCallControl(needs: Needs): CallControl {
  const { socket, storage, app, line, platform, router, texts, loader, dialogs, toast, broadcasts } = needs;
  const { sessionControl } = needs;
  const call = createCallState(needs);
  const { getCallID, getRole, setRole } = call.facts;
  const { operations: messages, unheard } = createCallMessages(needs, call);
  const claims = createClaims(needs, { ...call.facts, ...messages });
  const inquiries = createCallInquiries(socket, broadcasts);
  const leavePage = () => router.go(storage.features.state.default.all, {}, { resumes: true });
  const { interrupt, isRinging, ...ringing } = createRinging(needs, {
    ...call.facts,
    hangUp,
    leavePage,
    isAlone: () => sessionControl.live.get().isAlone,
    isCallActive: inquiries.isActive,
  });
  const leftCalls = createLeftCalls(socket, inquiries.ask);
  const pageNow = () => router.current.get()?.name;

  let isServiceRequested = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let withdrawEnd = () => {};

  function tellEnd(text: string, lastWord?: string) {
    const both = lastWord && { text: `${texts.t(text)} ${lastWord}`, delay: 6000 };
    withdrawEnd = toast.show({ text, ...both, icon: 'communication:call_end' });
  }

  function setFSInformation(record: FsConfig) {
    storage.fsConfig = mediaServerSettings(storage.fsConfig, record, {
      server: storage.data.credentials.hostname,
      iceTimeout: app.config.av?.iceTimeout,
      platform,
    });
    app.trigger('fsconfig');
  }

  /** Tells the server that this client leaves, as long as `call.facts` still says who it is in the call. */
  function sayGoodbye(callID: string) {
    // Whoever was alone in it may be rung, and goes on to the next call.
    if (ringing.ringing.get().phase !== 'ringing') interrupt();
    leftCalls.leave({ callID, from: call.facts.getCurrentUserOrId(), messages: unheard() });
  }

  function happen(event: CallEvent) {
    const life = call.facts.life.get();
    const [next, ...effects] = liveOn(life, event);
    if (next !== life) {
      const left = callOf(next) ? undefined : callOf(life)?.callID;
      if (left) sayGoodbye(left);
      clearTimeout(timer);
      const limit = TIME_LIMITS[next.phase];
      if (limit) timer = setTimeout(() => happen({ name: 'timeUp' }), limit);
      call.become(next);
      if (next.phase === 'joining') interrupt();
      if (left) broadcasts.send('callControl:callEnded', 'callEnded');
    }
    effects.forEach(carryOut);
  }

  function carryOut(effect: CallEffect) {
    if ('join' in effect) {
      socket.emit('callControl:joinCall', effect.join);
    } else if ('useMedia' in effect) {
      setFSInformation(effect.useMedia);
    } else if ('enter' in effect) {
      enter(effect.enter, effect.isMultipoint);
    } else if ('endWith' in effect) {
      tellEnd(effect.endWith);
      void leavePage();
    } else if ('leave' in effect) {
      leftCalls.leave({ callID: effect.leave, from: call.facts.getCurrentUserOrId() });
    } else if ('refuse' in effect) {
      loader.hide();
      if (!getCallID()) setRole('sender');
      broadcasts.send(`callControl:${effect.refuse}`);
    } else if ('offer' in effect) {
      void offerSession(effect.offer);
    } else {
      inquiries.ask(effect.askWhetherRuns);
    }
  }

  function enter(joined: CallJoined, isMultipoint: boolean) {
    leftCalls.forget(joined.callID);
    withdrawEnd();
    if (isMultipoint) setRole('receiver');
    dialogs.cancelAll();
    loader.hide();
    broadcasts.send('callControl:callEstablished', joined);
    if (getCallID()) void openPage(joined, isMultipoint);
  }

  async function openPage({ callID }: CallJoined, isMultipoint: boolean) {
    // The page replaces the current one in the history: the browser's Back must not lead into a call that is over.
    const params = isMultipoint ? { multipointPartnerJoined: true } : {};
    const isWithoutPage = () => getCallID() === callID && pageNow() !== 'conference';
    const open = () => router.go('conference', params, { replace: true, interrupts: true });
    await open();
    // The person may have opened another page in the same moment.
    if (isWithoutPage()) await open();
    // Without its page a call could neither be seen nor ended.
    if (isWithoutPage()) hangUp();
  }

  async function offerSession({ callID, defaultInvitationID }: CallAccess) {
    loader.hide();
    isServiceRequested = true;
    broadcasts.send('callControl:serviceSessionRequested');
    const way = {
      joinID: `${callID}/${defaultInvitationID}`,
      role: 'receiver',
      joinPerIntent: null,
      autoJoin: true,
    };
    if (await router.go('JOIN', way)) happen({ name: 'sessionOffered', callID });
  }

  function hangUp() {
    happen({ name: 'hangUp' });
  }

  for (const event of ['callJoined', 'multipointCallJoined'] as const) {
    socket.on(`callControl:${event}`, (record) => {
      const isMultipoint = event === 'multipointCallJoined';
      if (record?.callID && record.fsConfig) happen({ name: 'joined', record, isMultipoint });
    });
  }
  router.current.watch(() => happen({ name: 'pageOpened', page: pageNow() }));

  /** The server has answered an invitation of this client. So it has also heard every hang-up that was sent before. */
  function followAnswer() {
    leftCalls.forget();
    happen({ name: 'settled' });
  }
  ringing.ringing.watch(() => {
    const { phase } = ringing.ringing.get();
    if (!isQuiet(ringing.ringing.get())) withdrawEnd();
    if (phase === 'accepted' || phase === 'unwanted') followAnswer();
  });
  broadcasts.on('callControl:ACCEPTCALL', followAnswer);
  // Only who is alone in a call is rung there, and somebody may come back into it meanwhile.
  sessionControl.live.watch(() => {
    const { isJoined, isAlone } = sessionControl.live.get();
    if (getCallID() && isJoined && !isAlone && ringing.ringing.get().phase === 'ringing') interrupt();
  });

  for (const event of ['userJoined', 'userReconnected'] as const) {
    socket.on(`callControl:${event}`, (news) => {
      if (!news?.callID || news.callID !== getCallID()) return;
      call.setMembers(news.participants);
      broadcasts.send(`callControl:${event}`, news);
    });
  }
  socket.on('callControl:userDisconnect', (news) => broadcasts.send('callControl:userDisconnect', news));
  socket.on('callControl:MESSAGE:recordingOptIn', (message) => {
    broadcasts.send('callControl:MESSAGE:recordingOptIn', message);
  });

  socket.on('callControl:terminateCall', (ended) => {
    if (ended?.callID) happen({ name: 'ended', callID: ended.callID });
  });
  socket.on('callControl:notFoundAnymore', () => {
    if (!getCallID()) return;
    happen({ name: 'ended' });
    broadcasts.send('callControl:notFoundAnymore');
  });
  broadcasts.on('callControl:callInformation', ({ callID, resultStatus }) => {
    if (leftCalls.isAnswered(callID)) happen({ name: 'settled', callID });
    else if (callID && resultStatus === 'ended') happen({ name: 'ended', callID });
  });

  // The server takes a hang-up only from the member who is signed in, so it must go out before the sign-out.
  broadcasts.on('AUTH:SIGNING_OUT', hangUp);
  // The next person can't hang up in this one's name, and must not find the calls that this one has left.
  broadcasts.on('AUTH:RESET', () => leftCalls.forget());

  line.onBack(() => {
    leftCalls.repeat();
    happen({ name: 'registered' });
  });

  socket.on('callControl:serviceSessionRequested', (session) => {
    if (session?.callID) happen({ name: 'sessionRequested', session, page: pageNow() });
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
    socket.on(`callControl:${error}`, (refusal) => {
      const isForRinging = isOutgoing(ringing.ringing.get());
      // It comes from the customer whose number was entered, and not from whom the person rings meanwhile.
      if (isForRinging && refusal?.answer) return;
      happen({ name: 'refused', error });
      if (error !== 'TooManyCallsOpen') return;
      // The embedded screens of these two pages show the reason themselves.
      const isSaidThere = ['GET_SERVICE', 'PROVIDE_SERVICE'].includes(pageNow() ?? '');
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
    addUnheard: leftCalls.addUnheard,
    askWhetherCallRuns: () => inquiries.ask(getCallID()),
    isCallUnderWay: () => call.facts.life.get().phase !== 'none' || isRinging(),
    isCallActive: inquiries.isActive,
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
      leftCalls.forget(entered.callID);
      const request = { id, callID: entered.callID, name, role: getRole() };
      happen({ name: 'join', call: entered, request, page: pageNow() });
    },

    establishServiceSession(serviceId, password) {
      if (!serviceId || !password) return;
      loader.show(texts.t('views.conference.loader.establishCall'));
      setRole('receiver');
      happen({ name: 'ask' });
      socket.emit('callControl:establishServiceSession', {
        serviceId,
        password,
        from: call.facts.getCurrentUserOrId(),
        callerRole: getRole(),
      });
    },
    isServiceRequested: () => isServiceRequested,
  };
}
