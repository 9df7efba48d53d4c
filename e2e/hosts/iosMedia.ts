import { inEveryFrame, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    iosMedia: { repaints: number; captured: MediaStreamTrack[] };
  }
}

/**
 * The iOS app's own real-time media, played by the browser's. Only the shell's window gets connections, and only
 * once it asks; they know no transceivers; an element shows nothing until it is observed.
 */
export const iosMedia = inEveryFrame(() => {
  const Connection = globalThis.RTCPeerConnection;
  Reflect.deleteProperty(window, 'RTCPeerConnection');
  if (window !== top) return;
  const seen: StandIns['iosMedia'] = (window.standIns.iosMedia = { repaints: 0, captured: [] });
  const capture = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);

  async function getUserMedia(constraints: MediaStreamConstraints) {
    const stream = await capture(constraints);
    seen.captured.push(...stream.getTracks());
    return stream;
  }

  /** A list, with one entry a direction whose values are texts and are asked for by name. */
  function listOf(report: RTCStatsReport) {
    return [...report.values()]
      .filter(({ type }) => type === 'inbound-rtp' || type === 'outbound-rtp')
      .map((entry) => {
        const values = { ...report.get(entry.mediaSourceId), ...entry };
        return {
          id: `ssrc_${entry.ssrc}_${entry.type === 'inbound-rtp' ? 'recv' : 'send'}`,
          type: 'ssrc',
          names: () => Object.keys(values),
          stat: (name: string) => (name in values ? String(values[name]) : undefined),
        };
      });
  }

  function RTCPeerConnection(configuration: RTCConfiguration) {
    const connection = new Connection(configuration);
    const { prototype } = Connection;
    Object.defineProperty(connection, 'iceConnectionState', {
      get() {
        const state = Reflect.get(prototype, 'iceConnectionState', connection);
        return state === 'connected' ? 'completed' : state;
      },
    });
    return Object.assign(connection, {
      getStats: async () => listOf(await prototype.getStats.call(connection)),
      getTransceivers: undefined,
    });
  }

  function frameOf(video: HTMLVideoElement) {
    const canvas = Object.assign(document.createElement('canvas'), {
      width: video.videoWidth,
      height: video.videoHeight,
    });
    canvas.getContext('2d')?.drawImage(video, 0, 0);
    const [, base64 = ''] = canvas.toDataURL('image/jpeg').split(',');
    return base64.replace(/.{64}/g, '$&\r\n');
  }

  window.cordova.plugins.iosrtc = {
    getUserMedia,
    registerGlobals() {
      Object.assign(window, { RTCPeerConnection });
      navigator.mediaDevices.getUserMedia = getUserMedia;
    },
    observeVideo(element: HTMLMediaElement) {
      if (element.ownerDocument !== document) throw new TypeError('Native views follow the main page only.');
      element.dataset.observed = '';
      if (!(element instanceof HTMLVideoElement)) return;
      Object.assign(element, {
        render: { save: (done: (base64: string) => void) => setTimeout(done, 0, frameOf(element)) },
      });
    },
    refreshVideos() {
      seen.repaints++;
    },
  };

  const unobserved = new CSSStyleSheet();
  unobserved.replaceSync('#iosrtc-video:not([data-observed]) { visibility: hidden }');
  document.adoptedStyleSheets.push(unobserved);
});
