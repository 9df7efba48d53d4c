import { LONGEST_LEAVING } from '../../../protocol/conference.ts';
import { isOutgoing } from '../../core/call/signalling.ts';
import { IN_CALL } from '../../core/connection.ts';
import { restartCallSound } from '../../core/devices/restartCallSound.ts';
import type { Shell } from '../../core/shell.ts';
import { saveSnapshot } from '../collaboration/storeOnce.ts';
import { createRemoteSettings } from '../remoteSettings/remoteSettings.ts';
import { answerBackButton } from './backButton.ts';
import { feedDevices } from './deviceFeed.ts';
import { tellTrouble } from './deviceTroubles.ts';
import { shareTorch } from './flashLight.ts';
import { tellNotices } from './notices.ts';
import { forgetCall, rememberCall } from './returning.ts';
import { hostTools } from './tools.ts';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** Somebody pressed "Hang up" in the strip, because something covers the conference screen's own button. */
    'conference:leave': void;
  }
}

export interface ConferenceHost {
  hangUpCall(): void;
  /** Ends the call when one still runs, and everything that listens. The screen must still be in the page. */
  leave(): void;
}

const VIDEO_REFRESH = 500;
const LONGEST_GOODBYE = LONGEST_LEAVING + 1000;
/** In ms. For so long somebody who rings waits for the answer until the screen of the last call is gone. */
const SHORTEST_GOODBYE = 1000;
const RED = { r: 255, g: 0, b: 0 };

function askBeforeLeaving(event: BeforeUnloadEvent) {
  event.preventDefault();
  // Older web views ask only when they are given a text.
  event.returnValue = 'The call will be terminated if you are leaving this page.';
}

/** The page's part in a call: it feeds the conference screen in its frame and does what the screen reports. */
export function hostConference(
  shell: Shell,
  onJoined: () => void,
  media: Pick<MediaDevices, 'addEventListener'> | undefined = navigator.mediaDevices,
): ConferenceHost {
  const { app, broadcasts, callControl, dialogs, feature, host, intent, logger } = shell;
  const { rcMessenger, router, sessionControl, socket, sound, storage } = shell;
  const life = new AbortController();
  const { signal } = life;
  const remoteSettings = shell.service(createRemoteSettings);
  const devices = feedDevices(shell, signal);
  const tools = hostTools(shell, signal);
  let isScreenTold = false;
  let isConnected = false;
  /** The member's own last word on their microphone. On a dead line the server doesn't know of a mute. */
  let hasMuted = false;
  /** Whether the microphone was on while the line was up. A lost line takes it out of the call unasked. */
  let wasSending = false;
  /** When the call is over, the screen may still have to finish something, such as a recording. */
  let isFinished: true | Promise<true> = true;
  let finish = () => {};
  /** What the conference screen wanted to say as it ended. The next page shows it. */
  let lastWord = '';
  let pageAfterwards = storage.features.state.default.all;
  let videoRefresh: ReturnType<typeof setTimeout> | undefined;

  const sendCodecs = () => {
    rcMessenger.send('settings:media-codecs', { video: storage.fsConfig.excludedCodecs });
  };

  function endCall(text: string) {
    if (!callControl.getCallID()) return;
    callControl.hangUp();
    callControl.tellEnd(text, lastWord);
    void router.go(pageAfterwards, {}, { resumes: pageAfterwards === storage.features.state.default.all });
  }

  // It ends the call for this member only.
  const hangUpCall = () => endCall('views.conference.notification.callEnded');

  /** Lets the conference screen hang up, so that it can finish what it has begun, such as a recording. */
  function leaveCall() {
    // After a second press the person doesn't wait for the screen any longer.
    if (isScreenTold || !sessionControl.live.get().isJoined) return hangUpCall();
    isScreenTold = true;
    const limit = setTimeout(hangUpCall, LONGEST_GOODBYE);
    signal.addEventListener('abort', () => clearTimeout(limit));
    rcMessenger.send('conference:hang-up', {});
  }

  /** The screen leaves the conference on the server and lets go of camera and microphone. */
  function endScreen() {
    if (!isScreenTold && isConnected) {
      isFinished = new Promise((resolve) => (finish = () => resolve(true)));
      const isRung = callControl.ringing.get().phase === 'ringing';
      setTimeout(finish, isRung ? SHORTEST_GOODBYE : LONGEST_GOODBYE);
    }
    if (!isScreenTold) rcMessenger.send('conference:hang-up', {});
    isScreenTold = true;
    rcMessenger.send('conference:cleanup');
  }

  /**
   * Runs once the screen has joined: only then is it known whether another member shows a picture, which a claim would
   * interrupt.
   */
  function connect() {
    isConnected = true;
    void callControl.connectAndCall();
    const { refdata } = intent.getIntentState().params;
    if (!refdata) return;
    callControl.sendCallMessage('conference', 'REFDATA', { refdata });
    intent.resetIntentState();
  }

  function refreshNativeVideo() {
    videoRefresh ??= setTimeout(() => {
      videoRefresh = undefined;
      host.refreshVideos?.();
    }, VIDEO_REFRESH);
  }

  const reactions = new Map<string, (params: Record<string, unknown>) => void>([
    ['feature', tools.openFeature],
    ['join_feature', tools.joinFeature],
    [
      'join',
      () => {
        onJoined();
        devices.sendAtOnce();
      },
    ],
    [
      'hang_up',
      () => {
        isScreenTold = true;
        finish();
        hangUpCall();
      },
    ],
  ]);

  const forget = rcMessenger.onReady(() => {
    sendCodecs();
    rcMessenger.on('conference:react-conference-action', ({ action }) => {
      const isOwnSound = action.destination === 'me' && Object(action.params).type === 'audio';
      if (isOwnSound && /^(un)?mute_session$/.test(action.name)) hasMuted = action.name === 'mute_session';
      reactions.get(action.name)?.(action.params ?? {});
    });
    rcMessenger.on('conference:live-media', (live) => {
      if (!callControl.getCallID()) return;
      const wasRequesting = sessionControl.live.get().recordingRequest === 'own';
      const isRequesting = live.recordingRequest === 'own';
      sessionControl.follow(live);
      if (socket.connected) wasSending = live.audio.isSending;
      // The server tells new members, before they join, that somebody wants to record.
      if (isRequesting !== wasRequesting) callControl.updateRequestingRecording(isRequesting);
      if (live.isJoined && !isConnected) connect();
    });
    rcMessenger.on('conference:new-message', () => {
      // Not `play`: the person has switched off the shell's own sounds, not the call's.
      const player = sound.getAudioElement('new_message');
      if (player) player.play().catch(logger.warn);
    });
    rcMessenger.on('conference:heard-from', shell.toast.show);
    rcMessenger.on('conference:unheard', callControl.addUnheard);
    rcMessenger.on('conference:unsaved-snapshot', (picture) => void saveSnapshot(shell, picture));
    rcMessenger.on('recording:outcome', ({ text }) => {
      lastWord = text;
      // The call may have ended before the recording was kept. Then the message on the next page is made anew with this
      // text.
      if (!callControl.getCallID()) callControl.tellEnd('views.main.text.notification.callEnded', text);
    });
    rcMessenger.on('conference:change-device', devices.changeDevice);
    rcMessenger.on('conference:change-quality', ({ qualityType }) => devices.changeQuality(qualityType));
    rcMessenger.on('conference:remote-access', remoteSettings.noteGrant);
    rcMessenger.on('conference:device-trouble', (trouble) => void tellTrouble(shell, trouble));
    rcMessenger.on('conference:change-sink-ios', () => app.overrideSink(true));
    rcMessenger.on('conference:kick_response', () => {
      isScreenTold = true;
      endCall('views.conference.notification.removed');
    });
    rcMessenger.on('conference:receive_problem_report', (comments) => {
      void shell.report.send(typeof comments === 'string' ? comments : undefined);
    });
    rcMessenger.on('conference:pointer', (content) => broadcasts.send('conference:point', content));
    rcMessenger.on('feature:request-join-cad-viewer', tools.joinCadViewer);
    rcMessenger.on('conference:question', tools.showQuestion);
    rcMessenger.on('reload-app', () => {
      // This page's listeners end first, or one of them would ask whether to leave.
      life.abort();
      app.reload();
    });
    const { isRestricted } = sessionControl.live.get();
    rcMessenger.send('conference-information', { callID: callControl.getCallID(), isRestricted });
    feature.broadcastFeatures();
  });

  broadcasts.on(
    'pointer:point',
    ({ percentX, percentY, color: { r, g, b } = RED }) => {
      const whole = percentX > 1 || percentY > 1 ? 100 : 1;
      const pointer = { x: percentX / whole, y: percentY / whole, color: `rgb(${r}, ${g}, ${b})` };
      rcMessenger.send('conference:show-point', { pointer });
    },
    { signal },
  );
  tellNotices(shell, signal);
  shareTorch(shell, signal);
  answerBackButton(shell, leaveCall, signal);
  broadcasts.on('conference:leave', leaveCall, { signal });
  app.onEvent('fsconfig', sendCodecs, { signal });
  // After a telephone call, phones don't always tell that the sound is free again.
  app.onEvent('resume', () => restartCallSound(shell), { signal });
  app.onEvent('orientation', refreshNativeVideo, { signal });
  app.onEvent('resize', refreshNativeVideo, { signal });
  broadcasts.on('callControl:callEnded', endScreen, { signal });
  broadcasts.on(
    'conference:rcMessengerOtherInstanceLoggedIn',
    () => {
      logger.log('Forwarding otherInstanceLoggedIn');
      pageAfterwards = 'OTHER_INSTANCE_LOGGED_IN';
      leaveCall();
    },
    { signal },
  );
  router.before(() => isFinished, { signal });
  // The next call needs a new screen, so this one stops waiting as soon as a call is accepted or somebody is rung.
  const makeRoom = () => {
    const next = callControl.ringing.get();
    if (next.phase === 'accepted' || isOutgoing(next)) finish();
  };
  signal.addEventListener('abort', callControl.ringing.watch(makeRoom));
  media?.addEventListener('devicechange', devices.sendAll, { signal });
  broadcasts.on('callControl:callEnded', forgetCall, { signal });
  // Closing the tab tells the other side at once.
  window.addEventListener(
    'pagehide',
    () => {
      const callID = callControl.getCallID();
      const invitationID = callControl.getDefaultInvitationID();
      callControl.hangUp();
      if (callID) rememberCall({ callID, invitationID, wasIn: true, wasHeard: wasSending && !hasMuted });
    },
    { signal },
  );
  window.addEventListener('beforeunload', askBeforeLeaving, { signal });

  const untilLeft = () => new Promise<void>((end) => signal.addEventListener('abort', () => end()));
  navigator.locks?.request(IN_CALL, { signal }, untilLeft).catch(() => {});
  remoteSettings.clearPermissions();
  callControl.askWhetherCallRuns();
  if (router.current.get()?.params.multipointPartnerJoined) {
    callControl.sendBroadcastCallMessage('conference', 'MESSAGE', 'multiPointPartnerConnecting');
  }

  return {
    hangUpCall,
    leave() {
      callControl.hangUp();
      life.abort();
      forget();
      clearTimeout(videoRefresh);
      remoteSettings.clearPermissions();
      dialogs.cancelAll();
      // `cancelAll` may have closed dialogs that had waited for the end of the call: they are opened again.
      if (pageAfterwards !== 'OTHER_INSTANCE_LOGGED_IN') dialogs.bringBack();
    },
  };
}
