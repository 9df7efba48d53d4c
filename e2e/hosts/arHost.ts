import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    arHost: { heard: unknown[]; say(message: object): void; isSounding(): boolean };
  }
}

/**
 * The program that loads the audio page into a web view, as that page's own script tells it. Its bridge comes late, and
 * without a word.
 */
export const arHost = inShell(() => {
  const bridge = new EventTarget();
  const heard: unknown[] = [];
  const say = (message: object) =>
    void bridge.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(message) }));
  let speaker: AnalyserNode | undefined;
  // The web view's loudspeaker.
  Object.defineProperty(AudioContext.prototype, 'destination', {
    get() {
      return (speaker = new AnalyserNode(this, { fftSize: 32_768 }));
    },
  });
  function isSounding() {
    const samples = new Float32Array(32_768);
    speaker?.getFloatTimeDomainData(samples);
    return samples.some((sample) => sample > 0.05);
  }
  Object.assign(window, { standIns: { arHost: { heard, say, isSounding } } });
  const postMessage = (message: unknown) => heard.push(message);
  addEventListener('load', () =>
    setTimeout(() => Object.assign(window, { arHost: Object.assign(bridge, { postMessage }) }), 100),
  );
});
