import { inEveryFrame, inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    iosMedia: {
      repaints: number;
      captured: MediaStreamTrack[];
      /** The app has a version whose statistics are read by names. */
      isOlder?: boolean;
    };
  }
}

/**
 * The iOS app's own real-time media, played by the browser's. Only the shell's window gets connections, and only
 * once it asks; they know no transceivers; an element shows nothing until it is observed. Documented behaviour of
 * the plugin: each picture has its size only some time after `loadedmetadata`, and its renderer tells; connections
 * tell only of their ICE state; every refusal has the same name.
 */
export const iosMedia = inEveryFrame(() => {
  const Connection = globalThis.RTCPeerConnection;
  Reflect.deleteProperty(window, 'RTCPeerConnection');
  if (window !== top) return;
  const seen: StandIns['iosMedia'] = (window.standIns.iosMedia = { repaints: 0, captured: [] });
  const capture = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);

  async function getUserMedia(constraints: MediaStreamConstraints) {
    const stream = await capture(constraints).catch(({ name }: Error) => {
      const text = name === 'NotAllowedError' ? 'video denied' : 'constraints not satisfied';
      throw Object.assign(new Error(text), { name: 'MediaStreamError' });
    });
    seen.captured.push(...stream.getTracks());
    return stream;
  }

  /** One entry a direction, whose values are texts: a map, or an object with what older versions have of one. */
  function nativeReport(report: RTCStatsReport) {
    const entries = [...report.values()]
      .filter(({ type }) => type === 'inbound-rtp' || type === 'outbound-rtp')
      .map((entry) => ({
        reportId: `ssrc_${entry.ssrc}_${entry.type === 'inbound-rtp' ? 'recv' : 'send'}`,
        type: 'ssrc',
        values: Object.fromEntries(
          Object.entries({ ...report.get(entry.mediaSourceId), ...entry }).map(([name, value]) => [
            name,
            String(value),
          ]),
        ),
      }));
    if (!seen.isOlder) return new Map(entries.map((entry) => [entry.reportId, entry]));
    const older = entries.map(({ reportId, type, values }) => ({
      id: reportId,
      type,
      names: () => Object.keys(values),
      stat: (name: string) => values[name] ?? '',
    }));
    return { result: () => older, values: () => older, forEach: older.forEach.bind(older) };
  }

  function RTCPeerConnection(configuration: RTCConfiguration) {
    const connection = new Connection(configuration);
    const { prototype } = Connection;
    const get = () => {
      const state = Reflect.get(prototype, 'iceConnectionState', connection);
      return state === 'connected' ? 'completed' : state;
    };
    Object.defineProperties(connection, { iceConnectionState: { get }, connectionState: { get } });
    connection.addEventListener('connectionstatechange', (event) => event.stopImmediatePropagation());
    return Object.assign(connection, {
      getStats: async () => nativeReport(await prototype.getStats.call(connection)),
      getTransceivers: undefined,
    });
  }

  class Renderer extends EventTarget {
    video: HTMLVideoElement;
    size = { videoWidth: 0, videoHeight: 0 };
    constructor(video: HTMLVideoElement) {
      super();
      this.video = video;
    }
    override addEventListener(name: string, listener: EventListener) {
      super.addEventListener(name, listener);
    }
    measure() {
      for (const side of ['videoWidth', 'videoHeight'] as const)
        this.size[side] = Reflect.get(HTMLVideoElement.prototype, side, this.video);
      this.dispatchEvent(new Event('videoresize'));
    }
    save(done: (base64: string) => void) {
      const { videoWidth: width, videoHeight: height } = this.size;
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      canvas.getContext('2d')?.drawImage(this.video, 0, 0);
      const [, base64 = ''] = canvas.toDataURL('image/jpeg').split(',');
      setTimeout(done, 0, base64.replace(/.{64}/g, '$&\r\n'));
    }
  }
  const renderers = new WeakMap<EventTarget, Renderer>();

  function render(video: HTMLVideoElement) {
    const renderer = new Renderer(video);
    renderers.set(video, renderer);
    Object.assign(video, { render: renderer });
    video.dispatchEvent(new Event('loadedmetadata'));
    setTimeout(() => renderers.get(video) === renderer && renderer.measure(), 200);
  }

  // What the browser itself tells of an element stays out of the page.
  for (const name of ['loadedmetadata', 'resize']) {
    addEventListener(
      name,
      (event) => {
        const { isTrusted, target } = event;
        const renderer = target && renderers.get(target);
        if (!isTrusted || !renderer) return;
        event.stopImmediatePropagation();
        if (name === 'loadedmetadata') render(renderer.video);
        else if (renderer.size.videoWidth) renderer.measure();
      },
      true,
    );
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
      if (!(element instanceof HTMLVideoElement) || renderers.has(element)) return;
      for (const side of ['videoWidth', 'videoHeight'] as const)
        Object.defineProperty(element, side, { get: () => renderers.get(element)?.size[side] ?? 0 });
      render(element);
    },
    refreshVideos() {
      seen.repaints++;
    },
  };

  const unobserved = new CSSStyleSheet();
  unobserved.replaceSync('#iosrtc-video:not([data-observed]) { visibility: hidden }');
  document.adoptedStyleSheets.push(unobserved);
});

/** Documented behaviour of the plugin before its version 8. */
export const olderStatistics = inShell(() => {
  window.standIns.iosMedia.isOlder = true;
});
