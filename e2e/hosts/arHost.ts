import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    arHost: { heard: unknown[]; say(message: object): void };
  }
}

/** The program that loads the audio page into a web view. Its bridge comes only after the page has loaded. */
export const arHost = inShell(() => {
  const bridge = new EventTarget();
  const heard: unknown[] = [];
  const say = (message: object) =>
    void bridge.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(message) }));
  Object.assign(window, { standIns: { arHost: { heard, say } } });
  addEventListener('load', () => {
    Object.assign(window, {
      arHost: Object.assign(bridge, { postMessage: (message: unknown) => heard.push(message) }),
    });
    dispatchEvent(new Event('arhostready'));
  });
});
