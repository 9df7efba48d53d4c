import type { MediaStreamService } from '../../../../media/streams.ts';
import type { DeviceState, MediaType, SentAction } from '../../../../protocol/conference.ts';
import { adjustCamera } from './camera.ts';
import type { SendOwnAction } from './sendOwnAction.ts';
import type { SessionHost } from './sessionHost.ts';
import { createSessionLane } from './sessionLane.ts';
import type { SessionInputs } from './steps.ts';
import { watchUnsentStream } from './unsentStream.ts';

const connectedTo = ({ callState }: SessionInputs) =>
  callState.activeArea.participants.filter(({ live }) => live.video.isConnected).map(({ id }) => id);

function hasNewWatcher(former: SessionInputs | undefined, next: SessionInputs): boolean {
  const before = former ? connectedTo(former) : [];
  return next.liveState.video.send && connectedTo(next).some((id) => !before.includes(id));
}

/**
 * Keeps this member's sound and picture in line with the conference state that the server owns.
 * One controller serves one stay in a conference.
 */
export function createSessionController({
  streams,
  host,
  sendAction,
  explain,
  onInterruption,
}: {
  streams: MediaStreamService;
  host: SessionHost;
  sendAction: (action: SentAction) => void;
  explain: (type: MediaType, device: DeviceState) => void;
  onInterruption: (type: MediaType, isInterrupted: boolean) => void;
}) {
  let inputs: SessionInputs | undefined;
  let hasEnded = false;
  /** The output that the browser refused, and the settings that asked for it. */
  let refusedSink = '';

  const sendOwnAction: SendOwnAction = (action) => {
    // The sessions end after the hang-up, when there is nobody to tell.
    if (inputs?.callState.callID) sendAction({ ...action, destination: 'me' });
  };
  const surroundings = { streams, host, sendOwnAction, explain, onInterruption, inputs: () => inputs };
  const lanes = {
    audio: createSessionLane('audio', surroundings),
    video: createSessionLane('video', surroundings),
  };
  const lookAtPicture = watchUnsentStream(lanes.video.release);
  const lookAtSound = watchUnsentStream(lanes.audio.release);
  function releaseUnsent(): void {
    lookAtPicture(streams.get('video'), lanes.video.isSending());
    if (!host.keepsMicrophone) lookAtSound(streams.get('audio'), lanes.audio.isSending());
  }
  const updateLanes = () => {
    lanes.audio.update();
    lanes.video.update();
    releaseUnsent();
  };

  /** A stream that came, went or ended by itself may need a step. */
  const stopWatching = streams.watch(() => {
    lanes.audio.settle();
    lanes.video.settle();
    releaseUnsent();
  });

  function returnLentStreams(): void {
    for (const type of ['audio', 'video'] as const) {
      if (streams.devices[type].get() === 'lent') streams.removeLocalStreams(type);
    }
  }

  function updateSink(): void {
    const { sink } = inputs!.settings.mediaConstraints;
    const deviceId = typeof sink === 'string' ? sink : sink?.deviceId;
    const { outputAudio } = host.elements();
    const wish = `${inputs!.settings.version} ${deviceId}`;
    // On the phones the host routes the sound.
    if (
      host.isAndroid ||
      host.isIOSApp ||
      !deviceId ||
      !outputAudio?.setSinkId ||
      outputAudio.sinkId === deviceId ||
      refusedSink === wish
    )
      return;
    outputAudio.setSinkId(deviceId).catch((error: unknown) => {
      refusedSink = wish;
      console.warn('Sink could not be changed', error);
    });
  }

  return {
    /** Has to be called with the newest state after every change. */
    update(next: SessionInputs): void {
      if (hasEnded) return;
      const former = inputs;
      inputs = next;
      if (former?.settings.version !== next.settings.version) returnLentStreams();
      updateSink();
      updateLanes();
      if (hasNewWatcher(former, next)) lanes.video.sendKeyFrame();
      adjustCamera({ stream: streams.get('video'), former, next, host, sendOwnAction });
    },

    /**
     * Has to be called with each of these actions as it is sent, so that a mute takes effect before the server knows.
     */
    observe({ name, params, destination }: SentAction<'mute_session' | 'unmute_session'>): void {
      if (destination === 'me') lanes[params.type].request(name === 'mute_session');
    },

    /** Ends the sessions, and switches camera and microphone off. */
    end(): void {
      hasEnded = true;
      inputs = undefined;
      stopWatching();
      updateLanes();
      streams.removeStreams();
    },
  };
}
