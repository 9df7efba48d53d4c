import { createPlaceholder } from '../../../../media/placeholders.ts';
import { buildSipConfiguration } from '../../../../media/sipConfiguration.ts';
import type { SIPSession } from '../../../../media/sipSession.ts';
import { isLive, type MarkedStream, type MediaStreamService } from '../../../../media/streams.ts';
import { NO_TRAFFIC, type Traffic } from '../../../../media/trafficMeter.ts';
import type { DeviceState, MediaType } from '../../../../protocol/conference.ts';
import { createRetry } from './retry.ts';
import type { SendOwnAction } from './sendOwnAction.ts';
import type { SessionHost } from './sessionHost.ts';
import {
  isSameCall,
  needsCapture,
  nextStep,
  wantedSession,
  type SessionInputs,
  type Step,
  type Wanted,
} from './steps.ts';
import { lacksOnlyDevice, isQuiet, actionsFor, type Told } from './toldState.ts';
import type { Sending } from './unsentStream.ts';

const REGISTER_LIMIT = 15_000;
/** In ms. It suffices for a few dials, though looking for a way to the media server may take 10 s each time. */
const CALL_LIMIT = 60_000;
const TRAFFIC_EVERY = 1000;
/** In ms. Traffic is checked more often until media flow, since the camera can't be claimed before. */
const FIRST_TRAFFIC_EVERY = 250;
const LOSSES: SIPSession['state'][] = ['disconnected', 'unregistered', 'failed', 'ended'];

interface LaneSurroundings {
  streams: MediaStreamService;
  host: SessionHost;
  /** The newest inputs; none when the conference is over. */
  inputs: () => SessionInputs | undefined;
  /** Sends a conference action about this client. */
  sendOwnAction: SendOwnAction;
  /** Says to the member why the device isn't on. */
  explain: (type: MediaType, device: DeviceState) => void;
  /** A session was lost or can't be made; or media flow again. */
  onInterruption: (type: MediaType, isInterrupted: boolean) => void;
}

/** Whether something newer ended the wait. That is no failure. */
const isOvertaken = (error: unknown) => (error as Error).name === 'AbortError';

function ignoreOvertaken(error: unknown): void {
  if (!isOvertaken(error)) throw error;
}

/** Ends the attempt when the media server lets it wait too long. */
function withinLimit<T>(answer: Promise<T>, limit: number, attempt: AbortController): Promise<T> {
  const timer = setTimeout(() => attempt.abort(new Error('The media server did not answer in time')), limit);
  return answer.finally(() => clearTimeout(timer));
}

/**
 * Keeps the session of one media type as the conference wants it: compares, takes one step, compares again.
 * Only one step runs at a time; a mute and the end of the conference never wait for it.
 */
export function createSessionLane(type: MediaType, surroundings: LaneSurroundings) {
  const { streams, host, inputs, sendOwnAction, explain, onInterruption } = surroundings;
  const { isIOSApp } = host;
  const staysOpen = type === 'audio' && host.keepsMicrophone;
  let session: SIPSession | undefined;
  /** Ends the session, also while it connects. */
  let life = new AbortController();
  let connectingFor: Wanted | undefined;
  let run: Promise<void> | undefined;
  let told: Told = {};

  const retry = createRetry(settle);
  const wish = () => JSON.stringify(wanted());
  const live = () => inputs()?.liveState[type];
  const device = streams.devices[type];

  /** Whether the others hear or see this member, or will with the next session. */
  function isOpen(): boolean {
    const sent: MarkedStream | undefined = session
      ? session.configuration.media.stream || undefined
      : streams.get(type);
    return isLive(sent) && !sent?.isPlaceholder && !session?.isMuted()[type];
  }

  function wanted(): Wanted | undefined {
    const current = inputs();
    return current && wantedSession(type, current, told.last === 'mute', isIOSApp);
  }

  function configure(goal: Wanted) {
    const { settings, senderState } = inputs()!;
    const local = streams.get(type);
    const standIn = goal.send && !isIOSApp ? createPlaceholder : () => undefined;
    return buildSipConfiguration({
      type,
      room: goal.room,
      quality: settings.connectionQuality,
      send: goal.send,
      codecs: senderState?.live[type].codecs,
      elements: host.elements(),
      stream: isLive(local) && !(isIOSApp && local?.isPlaceholder) ? local : standIn(type),
      isIOSApp,
      server: settings.fsInformation!,
    });
  }

  function tellTraffic({ isConnected, thresholdReached }: Traffic): void {
    const known = live();
    if (!known || (known.isConnected === isConnected && known.thresholdReached === thresholdReached)) return;
    sendOwnAction({ name: 'updated_session', params: { type, isConnected, thresholdReached } });
  }

  function interrupt(): void {
    tellTraffic(NO_TRAFFIC);
    onInterruption(type, true);
  }

  function follow(opened: SIPSession, { signal }: AbortController): void {
    let nextCheck: ReturnType<typeof setTimeout> | undefined;
    const check = async () => {
      const traffic = await opened.getStats().catch(() => NO_TRAFFIC);
      if (signal.aborted) return;
      tellTraffic(traffic);
      if (traffic.isConnected) onInterruption(type, false);
      nextCheck = setTimeout(check, traffic.isConnected ? TRAFFIC_EVERY : FIRST_TRAFFIC_EVERY);
    };
    const stop = opened.onStateChange((state) => {
      if (state === 'confirmed' || state === 'renegotiated') {
        streams.registerStream(type, 'remote', opened.getRemoteStream());
      }
    });
    opened.closed.addEventListener('abort', () => {
      if (signal.aborted) return;
      fail(opened.closed.reason);
      interrupt();
      leave();
    });
    signal.addEventListener('abort', () => {
      clearTimeout(nextCheck);
      stop();
    });
    void check();
  }

  function leave(): void {
    if (!session && !connectingFor) return;
    life.abort();
    session = undefined;
    streams.removeStreams({ type, source: 'remote' });
    tellTraffic(NO_TRAFFIC);
    // The interruption ends when media flow again, not as soon as the platform is back.
    if (live()?.isDecoupled) onInterruption(type, true);
    if (wanted()) told.report = 'outdated';
  }

  const steps: Record<Step, (goal: Wanted) => unknown> = {
    async capture({ constraints }) {
      const outcome = await streams.acquireUserStreamWithFallback(type, constraints).catch(ignoreOvertaken);
      if (outcome?.constrained) takeBack();
      else outcome?.opening?.then(takeBack, () => {});
    },

    async connect(goal) {
      const attempt = new AbortController();
      life = attempt;
      connectingFor = goal;
      tellTraffic(NO_TRAFFIC);
      try {
        // The camera starts while the session registers.
        const opening = host.openSession({ ...configure({ ...goal, send: false }), signal: attempt.signal });
        // The iOS app dials with its microphone also while that is muted: it could not add it later.
        const isOn = lacksOnlyDevice(told) || (isIOSApp && type === 'audio');
        const [opened] = await Promise.all([
          withinLimit(opening, REGISTER_LIMIT, attempt),
          lacksDevice(goal, isOn) && steps.capture(goal),
        ]);
        attempt.signal.throwIfAborted();
        opened.content = type;
        // This is followed from the first dial on: the session repeats a refused one by itself.
        opened.onStateChange((state) => {
          if (LOSSES.includes(state) && !attempt.signal.aborted) interrupt();
          if (state === 'confirmed' && type === 'audio') host.onAudioCall?.();
        });
        await opened.setConfiguration(configure(wanted()!).mediaConfiguration);
        session = opened;
        if (wanted()!.muted && lacksOnlyDevice(told)) session.mute({ [type]: true });
        else if (wanted()!.muted && device.get() !== 'opening') silence();
        await withinLimit(opened.call(), CALL_LIMIT, attempt);
        streams.registerStream(type, 'remote', opened.getRemoteStream());
        follow(opened, attempt);
      } catch (error) {
        session = undefined;
        const reason = attempt.signal.aborted ? attempt.signal.reason : error;
        attempt.abort();
        throw reason;
      } finally {
        connectingFor = undefined;
      }
    },

    disconnect: leave,

    giveUp() {
      told.last = 'mute';
      sendOwnAction({ name: 'mute_session', params: { type } });
    },

    async renegotiate(goal) {
      await session!.setConfiguration(configure(goal).mediaConfiguration, { unmute: !goal.muted });
      told.report = 'outdated';
    },

    unmute: () => session!.unmute({ [type]: true }),
  };

  /**
   * Whether the device has to be opened. That holds also for a member who only counts as muted because it was missing.
   */
  const lacksDevice = (goal: Wanted, isOn = lacksOnlyDevice(told)) =>
    needsCapture(isOn ? { ...goal, send: live()!.send, muted: false } : goal, streams.get(type));

  function next(): Step | undefined {
    const goal = wanted();
    if (session && goal && lacksOnlyDevice(told) && lacksDevice(goal)) return 'capture';
    return nextStep(type, goal, {
      local: streams.get(type),
      session: session && {
        userName: session.getUserAgentCredentials().userName,
        stream: session.configuration.media.stream,
        muted: session.isMuted()[type],
        excludedCodecs: session.configuration.codecs?.exclude,
        quality: session.configuration.quality,
      },
    });
  }

  /**
   * Plans another attempt after a failure. The server is only told that no media flow: the failure is neither a mute
   * nor a failed switch.
   */
  function fail(error: unknown): void {
    if (!wanted()) return;
    console.warn('SESSION-CONTROLLER', type, error);
    retry.schedule(wish());
    if (!session) interrupt();
  }

  async function reconcile(): Promise<void> {
    try {
      for (let step = next(); step; step = next()) await steps[step](wanted()!);
    } catch (error) {
      if (!isOvertaken(error)) return fail(error);
      return reconcile();
    }
    retry.succeeded();
    tellOutcome();
  }

  /** Takes the device back into use when it has opened after all. */
  function takeBack(): void {
    if (told.last !== 'noDevice') return;
    told.last = 'deviceFound';
    void Promise.resolve(run).then(settle);
  }

  function tellOutcome(): void {
    const goal = wanted();
    if (!goal) return;
    const answer = actionsFor(type, goal, { device: device.get(), isOpen: isOpen(), known: live()! }, told);
    told = answer.told;
    answer.actions.forEach(sendOwnAction);
    if (answer.reason) explain(type, answer.reason);
  }

  function silence(): void {
    session?.mute({ [type]: true });
    if (!staysOpen || device.get() === 'opening' || session?.configuration.media.stream !== streams.get(type))
      streams.removeLocalStreams(type);
    if (isQuiet(told)) return;
    // If the mute has overtaken this member's own unmute, that still waits for its answer.
    if (told.last !== 'unmute') told.last = 'muted';
    tellMuted();
  }

  /** Confirms a mute. It waits a moment, so that the server gets the mute itself first. */
  const tellMuted = () => queueMicrotask(() => sendOwnAction({ name: 'muted_session', params: { type } }));

  function settle(): void {
    if (retry.isPending(wish())) return;
    retry.cancel();
    run ??= Promise.resolve()
      .then(reconcile)
      .finally(() => {
        run = undefined;
        if (next()) settle();
      });
  }

  return {
    settle,
    /** Whether this member sends; undefined while the conference is out of reach. */
    isSending(): Sending {
      const goal = wanted();
      if (!goal || lacksOnlyDevice(told)) return goal && live()!.send;
      const isOn = goal.send && !goal.muted;
      return !isOn && told.last === 'unmute' ? 'asked' : isOn;
    },

    sendKeyFrame: () => session?.sendKeyFrame(),

    /** Lets go of a device that was opened, and isn't sent after all. */
    release(): void {
      if (told.last === 'unmute') told.last = undefined;
      streams.removeLocalStreams(type);
    },

    /** Follows this client's own mute or unmute. A mute holds until the client asks for the opposite. */
    request(isMute: boolean): void {
      told.last = isMute ? 'mute' : 'unmute';
      if (isMute) {
        silence();
        return tellMuted();
      }
      retry.cancel();
      // Without its constraints the placeholder is replaced, and so the browser is asked for the device once more.
      const held = streams.get(type);
      if (held?.isPlaceholder && device.get() !== 'opening') delete held.constraints;
    },

    update(): void {
      const goal = wanted();
      if (!goal || (connectingFor && !isSameCall(type, connectingFor, goal))) leave();

      const known = live();
      if (told.last === 'muted' && !known?.muted) told.last = undefined;
      const isAsked = known?.inProgress && !isQuiet(told);
      const isOlder = lacksOnlyDevice(told) || told.last === 'unmute';
      if (known?.muted && (isAsked || (isOpen() && !isOlder))) silence();
      settle();
    },
  };
}
