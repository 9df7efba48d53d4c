import { playMedia } from '../../../../media/playMedia.ts';
import type { MediaElements } from '../../../../media/sipConfiguration.ts';
import { loadSipLibrary } from '../../../../media/sipSession.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { arSlice } from '../ar/arSlice.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { agreementSlice } from '../recording/agreement.ts';
import { mustAcceptRecording } from '../recording/rules.ts';
import { createReasons } from '../sessions/reasons.ts';
import { createSessionController } from '../sessions/sessionController.ts';
import { sessionHost } from '../sessions/sessionHost.ts';

// The library loads while the call is still being joined. If that fails, it shows when a session needs it.
loadSipLibrary().catch(() => {});

/** Sound and picture follow the conference until `signal` ends. */
export function connectMedia(
  widgets: Pick<Widgets, 'platformService' | 'service' | 'shellBridge' | 'widgetsStore'>,
  elements: MediaElements,
  signal: AbortSignal,
): void {
  const { service, widgetsStore } = widgets;
  const conference = service(createConference);
  const controller = createSessionController({
    streams: conference.mediaStreams,
    host: sessionHost(widgets, elements),
    explain: service(createReasons),
    sendAction: conference.sendConferenceAction,
    onInterruption(type, isInterrupted) {
      const { interrupted } = conferenceSlice.of(widgetsStore.getState());
      if (Boolean(interrupted?.[type]) === isInterrupted) return;
      widgetsStore.dispatch(
        conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_INTERRUPTION', { [type]: isInterrupted }),
      );
    },
  });

  let seen: unknown[] = [];
  const update = () => {
    const state = widgetsStore.getState();
    const { settings } = state;
    const { call: callState, currentParticipant } = conferenceSlice.of(state);
    const { isStartingAR } = arSlice.of(state);
    const isApart = mustAcceptRecording(conferenceSlice.of(state), agreementSlice.of(state).callID);
    const inputs = [callState, currentParticipant, settings, isStartingAR, isApart];
    if (inputs.every((input, index) => input === seen[index])) return;
    seen = inputs;
    const senderState = videoSender(callState);
    controller.update({
      callState,
      liveState: currentParticipant.live,
      senderState,
      isSender: senderState?.id === currentParticipant.id,
      settings,
      isStartingAR,
      mustAcceptRecording: isApart,
    });
  };
  update();
  const forget = widgetsStore.subscribe(update);
  conference.sent.on('mute_session', controller.observe, { signal });
  conference.sent.on('unmute_session', controller.observe, { signal });
  // Browsers pause what plays while the page is out of sight, and some leave it so.
  const goOn = () => {
    for (const element of [elements.outputVideo, elements.outputAudio])
      if (!document.hidden && element?.paused && element.srcObject)
        playMedia(element, element.srcObject as MediaStream);
  };
  document.addEventListener('visibilitychange', goOn, { signal });
  signal.addEventListener('abort', () => {
    forget();
    controller.end();
  });
}
