import { untilMediaPath } from '../../../../media/mediaPath.ts';
import type { ServerConfiguration } from '../../../../media/sipConfiguration.ts';
import type { SessionListener } from '../../../../media/sipSession.ts';
import { openTestSession } from '../../../../media/testSession.ts';
import type { ConnectionTestConstants, IceMode, TestCodec } from '../../../../protocol/connectionTest.ts';

export interface TestCall {
  mode: IceMode;
  codec: TestCodec;
  constants: ConnectionTestConstants;
  isIOSApp: boolean;
}

export interface CallResult {
  isConnected: boolean;
  /** The candidates of the mode's own kind. */
  candidates: RTCIceCandidateInit[];
}

export const FAILED: CallResult = { isConnected: false, candidates: [] };
const CODECS = ['VP8', 'VP9', 'H264'];

export const turnServer = (constants: ConnectionTestConstants): RTCIceServer => ({
  urls: constants.TURN_SERVER_URL!,
  username: constants.TURN_SERVER_USERNAME,
  credential: constants.TURN_SERVER_PASSWORD,
});

const MODES: Record<
  IceMode,
  { type: string; iceServers(constants: ConnectionTestConstants): RTCIceServer[] }
> = {
  Turn: { type: 'relay', iceServers: (constants) => [turnServer(constants)] },
  Stun: { type: 'srflx', iceServers: ({ STUN_SERVER }) => [{ urls: [STUN_SERVER!] }] },
  Default: { type: 'host', iceServers: () => [] },
};

/** Not every host's candidate has a type, or a standard form. */
const hasType = ({ candidate }: RTCIceCandidate, type: string) => candidate.includes(` typ ${type}`);
const plain = ({ candidate, sdpMid, sdpMLineIndex, usernameFragment }: RTCIceCandidate) => ({
  candidate,
  sdpMid,
  sdpMLineIndex,
  usernameFragment,
});

/** A call proves a TURN or STUN server only if the browser has found a way through it. */
function judge(mode: IceMode, found: RTCIceCandidate[]): CallResult {
  return {
    isConnected: mode === 'Default' || found.some((candidate) => !hasType(candidate, 'host')),
    candidates: found.filter((candidate) => hasType(candidate, MODES[mode].type)).map(plain),
  };
}

function configure({ mode, codec, constants, isIOSApp }: TestCall) {
  // The iOS app plays only into its main page.
  const page = isIOSApp ? parent.document : document;
  const mediaConfiguration = {
    room: String(constants.FS_TESTROOM ?? ''),
    media: { audio: false, video: false, stream: false as const },
    rtcOfferConstraints: { offerToReceiveVideo: false, offerToReceiveAudio: true },
    elements: {
      in: page.createElement('video'),
      out: page.createElement('video'),
      audio: page.createElement('audio'),
    },
    codecs: { exclude: CODECS.filter((name) => name !== codec.toUpperCase()) },
  };
  const serverConfiguration: ServerConfiguration = {
    ua: {
      uri: constants.FS_URI ?? '',
      password: constants.FS_PASSWORD ?? '',
      pcConfig: {
        sdpSemantics: constants.SDPSEMANTIC,
        bundlePolicy: constants.BUNDLEPOLICE as RTCBundlePolicy,
        rtcpMuxPolicy: constants.RTCMUXPOLICE as RTCRtcpMuxPolicy,
        iceServers: MODES[mode].iceServers(constants),
      },
    },
    wss: constants.FS_WEBSOCKET ?? '',
  };
  return [mediaConfiguration, serverConfiguration] as const;
}

/** Dials the media server's test room. The session would dial again after a loss: its first verdict counts. */
export function callTestRoom(call: TestCall, signal: AbortSignal): Promise<CallResult> {
  const life = new AbortController();
  const session = AbortSignal.any([signal, life.signal]);
  const verdict = new Promise<CallResult>((resolve) => {
    const found: RTCIceCandidate[] = [];
    const onStateChange: SessionListener = (state, candidate, cause) => {
      if (candidate) found.push(candidate);
      // The answer came, so the way to the server was open.
      const isReached = cause === 'Bad Media Description' && call.mode !== 'Default';
      if (state === 'failed') resolve({ ...FAILED, isConnected: isReached });
      if (['ended', 'unregistered', 'critical-error'].includes(state) || state.startsWith('disconnected')) {
        resolve(FAILED);
      }
    };
    openTestSession(...configure(call), { isIOSApp: call.isIOSApp, signal: session, onStateChange })
      .then(async (opened) => {
        await opened.call();
        const result = judge(call.mode, found);
        // The call itself comes about without a way for its sound, as where UDP is blocked.
        if (result.isConnected) await untilMediaPath(opened.getConnection()!);
        resolve(result);
      })
      .catch(() => resolve(FAILED));
  });
  // The session's other listeners hear of its state first.
  return verdict.finally(() => setTimeout(() => life.abort()));
}
