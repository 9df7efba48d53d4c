import { createInsistence } from '../../../../shared/requests/insistence.ts';
import { isAnswer, isRefusal, statusOf } from '../../../../shared/requests/RequestError.ts';
import { serverNow } from '../../../../shared/serverClock.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../../conference/conference.ts';
import {
  entryAtOnce,
  entryFromLobby,
  firstPreferences,
  guestIdentity,
  isOver,
  isRefusedByNobody,
  needsConsent,
  type Entry,
  type Visitor,
} from './joinRules.ts';
import { joinSlice, type InvitedCall, type JoinRequest } from './joinSlice.ts';
import { createWantedCall } from './wantedCall.ts';

const LONGEST_WAIT = 30_000;
const STATUS_EVERY = 2000;
/** In ms. A server that lets somebody in by itself may take so long for it. */
const LONGEST_THOUGHT = 3000;
const RETRY_DELAY = 1000;
/** After so many failures in a row they count as the server's answer. */
const MOST_FAULTS = 5;

/** One invitation to one call, as the address of the join screen names it. */
interface Invitation {
  callID: string;
  inviteID: string;
}

const failureOf = (error: unknown) => ({
  status: statusOf(error),
  message: error instanceof Error ? error.message : '',
});

/** The way into a call: looks at the call, enters it at once or from the lobby, and follows what the server says. */
export function createJoining({
  line,
  restClient,
  socketService,
  shellBridge,
  widgetsStore: { dispatch, getState },
  settingsActions,
  userActions,
  platformService,
  createLogger,
  service,
  frame,
}: Widgets) {
  const conference = service(createConference);
  const wantedCall = service(createWantedCall);
  const logger = createLogger('Join');
  let patience: ReturnType<typeof setTimeout> | undefined;
  let lastEntry: Entry | undefined;
  let askedAt = 0;
  let callID = '';
  /** The person's page was loaded anew while they were in the call. */
  let wasInterrupted = false;
  /** The call as it was fetched: the store has it once it waits in the lobby. */
  let wanted: InvitedCall | undefined;
  /** The server's yes, while the question about the recording is open. */
  let admission: { isAnyoneSendingVideo: boolean } | undefined;

  const join = () => joinSlice.of(getState());
  const isOpen = () => ['asking', 'entering'].includes(join().request);

  const me = () => ({ user: getState().user.me.user, serviceID: getState().settings.serviceID });

  function follow(request: JoinRequest) {
    clearTimeout(patience);
    admission = undefined;
    dispatch(joinSlice.action('JOIN_REQUEST', request));
    // People may take their time; the server may not. In the lobby they can press again.
    if (request === 'entering' && !join().call) patience = setTimeout(withdraw, LONGEST_WAIT, 'unanswered');
  }

  function request({ params }: Entry) {
    // A person who has agreed to a recording here isn't asked again in the call.
    const { acceptedRecording } = join();
    conference.sendConferenceAction({
      name: 'join_request',
      params: {
        ...params,
        ...(acceptedRecording && { acceptedRecording }),
        ...(wasInterrupted && { wasInterrupted }),
      },
      destination: 'me',
    });
  }

  function withdraw(outcome: JoinRequest = 'none') {
    conference.sendConferenceAction({ name: 'join_cancel', params: {}, destination: 'me' });
    follow(outcome);
  }

  function leaveScreen() {
    if (isOpen()) withdraw();
    lastEntry = undefined;
  }

  function enterWhenAgreed() {
    const admitted = admission;
    if (!admitted || needsConsent(join())) return;
    follow('admitted');
    conference.enterCall(admitted);
  }

  function endWait(endedID: string | undefined) {
    if (isOpen() && (endedID ?? callID) === callID) withdraw('deserted');
  }

  function enter(entry: Entry) {
    lastEntry = entry;
    askedAt = performance.now();
    follow(entry.asks ? 'asking' : 'entering');
    request(entry);
  }

  function refuse() {
    const call = join().call ?? wanted;
    if (!call || !isRefusedByNobody(call)) return follow('denied');
    // A person who would have entered at once sees the lobby now.
    dispatch(joinSlice.action('RESPONSE_CALL', { call }));
    follow('tooEarly');
  }

  /** A server that tells of the call, but doesn't answer the request, has asked a member whether to let this person in. */
  function noteSignOfLife(news: { callID?: string }) {
    if (join().request !== 'entering' || admission || news.callID !== callID) return;
    clearTimeout(patience);
    patience = setTimeout(follow, askedAt + LONGEST_THOUGHT - performance.now(), 'asking');
  }

  /** The server tells of changes only to those who asked lately. */
  function watchStatus(invitation: Invitation, signal: AbortSignal) {
    const ask = () => socketService.emit('scheduling:request-status', invitation);
    ask();
    const poll = setInterval(() => document.visibilityState === 'visible' && ask(), STATUS_EVERY);
    // A new connection has no subscription, and hidden pages don't poll.
    line.onBack(ask, { signal });
    signal.addEventListener('abort', () => clearInterval(poll), { once: true });
  }

  async function fetchCall(invitation: Invitation, signal: AbortSignal): Promise<InvitedCall> {
    const [call, configuration] = await Promise.all([
      restClient.call('GET /api/callControl-scheduling/invitation/:callID/:inviteID', {
        ...invitation,
        signal,
      }),
      restClient.call('GET /api/callControl-scheduling/get/config', { signal }),
    ]);
    return { ...call, config: configuration.join };
  }

  /** A person who is called has no link to open again, so a line or a server that fails just now is waited for. */
  function fetchPatiently(invitation: Invitation, signal: AbortSignal): Promise<InvitedCall> {
    let faults = 0;
    return createInsistence(RETRY_DELAY).insist(() => fetchCall(invitation, signal), {
      signal,
      isFinal: (error) => isRefusal(error) || (isAnswer(error) && ++faults >= MOST_FAULTS),
      onRetry: () => dispatch(joinSlice.action('JOIN_REQUEST', 'retrying')),
    });
  }

  /** A scheduled call that has ended may have been moved, or cancelled. */
  function watchEnd(invitation: Invitation, signal: AbortSignal) {
    async function lookAgain() {
      try {
        dispatch(joinSlice.action('RESPONSE_CALL', { call: await fetchCall(invitation, signal) }));
      } catch (error) {
        if (failureOf(error).status === 404)
          dispatch(joinSlice.action('RESPONSE_CALL', { call: join().call, error: failureOf(error) }));
      }
    }
    socketService.on(
      'scheduling:call-ended',
      (ended) => {
        if (ended.callID === invitation.callID) void lookAgain();
      },
      { signal },
    );
    // They may have missed it without a line.
    line.onBack(() => void lookAgain(), { signal });
  }

  conference.received.on('join_response', ({ params }) => {
    // An answer that comes after Cancel must not pull anybody into a call.
    if (!isOpen()) return;
    if (params.isAllowedToJoin !== true) return refuse();
    clearTimeout(patience);
    admission = { isAnyoneSendingVideo: params.isAnyoneSendingVideo === true };
    enterWhenAgreed();
  });
  // The request, or its answer, may have been lost with the connection.
  line.onBack(() => {
    if (!lastEntry || admission) return;
    if (isOpen()) request(lastEntry);
    // The line was dead for longer, and they still stand at the door.
    else if (join().request === 'unanswered') enter(lastEntry);
  });
  socketService.on('scheduling:call-information', (news) => {
    dispatch(joinSlice.action('CALL_INFORMATION', news));
    noteSignOfLife(news);
    if (news.joinInformation?.hasEnded) endWait(news.callID);
    enterWhenAgreed();
  });
  socketService.on('scheduling:activate-call', (news) => {
    dispatch(joinSlice.action('CALL_ACTIVATE', news));
    noteSignOfLife(news);
  });
  socketService.on('scheduling:call-ended', (ended) => {
    dispatch(joinSlice.action('CALL_HAS_ENDED', ended.callID));
    endWait(ended.callID);
  });
  // The frame can go without the screen being closed first.
  frame.addEventListener('pagehide', leaveScreen);

  return {
    /** Enters the call, or shows it to those who decide in the lobby. */
    async requestCall(invitation: Invitation, signal: AbortSignal): Promise<void> {
      callID = invitation.callID;
      signal.addEventListener('abort', leaveScreen);
      dispatch(joinSlice.action('REQUEST_CALL'));
      conference.addConferenceInformation({ callID });
      try {
        const wish = wantedCall.take(callID);
        ({ wasInterrupted } = wish);
        const call = await fetchPatiently(invitation, signal);
        if (signal.aborted) return;
        wanted = call;
        follow('none');
        conference.addConferenceInformation({ inviteID: call.defaultInvitationID });
        const visitor: Visitor = {
          ...me(),
          isSmartGlasses: platformService.isSmartGlasses(),
          wantsIn: wish.wantsIn,
          wasInterrupted,
        };
        const preferences =
          wasInterrupted && wish.wasHeard !== undefined
            ? { isAudioMuted: !wish.wasHeard, isVideoMuted: true }
            : firstPreferences(call, visitor);
        dispatch(settingsActions.saveMediaPreferences({ ...preferences, callID: '' }));
        const entry = entryAtOnce(call, visitor);
        // A server may not know yet that a call runs which has just been made.
        const hasEnded = call.joinInformation?.hasEnded !== undefined && isOver(call, serverNow());
        if (entry && !hasEnded) enter(entry);
        else {
          dispatch(joinSlice.action('RESPONSE_CALL', { call }));
          watchEnd(invitation, signal);
        }
        // A person who waits without a lobby must be told of the call's end, too.
        watchStatus(invitation, signal);
      } catch (error) {
        if (signal.aborted) return;
        logger.error('The call cannot be shown.', error);
        dispatch(joinSlice.action('RESPONSE_CALL', { error: failureOf(error) }));
      }
    },

    /** The lobby's button. */
    joinFromLobby(inviteID: string, typedName: string) {
      const { call } = join();
      if (!call || needsConsent(join())) return;
      const visitor = me();
      if (!visitor.user) {
        const socket = guestIdentity(typedName, call, inviteID, visitor.serviceID);
        dispatch(userActions.updateSocketInformation({ socket }));
      }
      enter(entryFromLobby(call, inviteID, visitor));
    },

    acceptRecording() {
      dispatch(joinSlice.action('ACCEPT_RECORDING'));
      if (isOpen() && lastEntry) request(lastEntry);
      enterWhenAgreed();
    },

    joinCancel: () => withdraw(),

    joinLeave() {
      // What the screen says stays until the shell has taken it away.
      withdraw(isOpen() ? 'none' : join().request);
      lastEntry = undefined;
      shellBridge.send('redirect-to-dashboard', {});
    },
  };
}
