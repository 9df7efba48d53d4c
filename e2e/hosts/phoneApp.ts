import { inEveryFrame, inShell, type StandIn } from './standIn.ts';

declare global {
  interface StandIns {
    /** What the system tells the page about the phone, from shortly before the host is ready. */
    device: Record<'platform' | 'manufacturer' | 'model' | 'version', string>;
    hasLeftApp?: boolean;
  }
  interface Navigator {
    app?: { exitApp(): void };
  }
}

/**
 * Documented behaviour of the phone apps' host: its script runs after the page's own and keeps a list of its own for
 * four events, which knows nobody from before, but for `deviceready`, and no options.
 */
const events = inShell(() => {
  type Listener = (event: Event) => void;
  const lists = new Map<string, Set<Listener>>(
    ['deviceready', 'pause', 'resume', 'backbutton'].map((name) => [name, new Set()]),
  );
  let isReady = false;

  function tell(name: string) {
    const event = new Event(name, { cancelable: true });
    const listeners = [...(lists.get(name) ?? [])];
    if (name === 'deviceready') isReady = true;
    if (name === 'deviceready' || !lists.has(name)) document.dispatchEvent(event);
    // The system's own answer to a press that nobody hears.
    if (name === 'backbutton' && listeners.length === 0) navigator.app?.exitApp();
    for (const listener of listeners) listener(event);
  }

  function takeOver() {
    const { addEventListener: add, removeEventListener: remove } = document;
    Object.assign(document, {
      addEventListener(name: string, listener: Listener, options?: boolean) {
        const list = lists.get(name);
        if (!list) add.call(document, name, listener, options);
        else if (name === 'deviceready' && isReady) listener(new Event(name));
        else list.add(listener);
      },
      removeEventListener(name: string, listener: Listener, options?: boolean) {
        const list = lists.get(name);
        if (list) list.delete(listener);
        else remove.call(document, name, listener, options);
      },
    });
  }

  const device = { platform: 'Android', manufacturer: 'Stand-in', model: 'Phone', version: '14' };
  Object.assign(window, {
    cordova: { plugins: {}, getAppVersion: { getVersionNumber: async () => '4.4.0' } },
    plugins: {},
    standIns: { tell, device },
  });
  addEventListener('DOMContentLoaded', takeOver, { once: true });
  addEventListener('load', () => {
    Object.assign(window, { device: window.standIns.device });
    tell('deviceready');
  });
});

const noScreenCapture = inEveryFrame(() => {
  if ('MediaDevices' in window) Reflect.deleteProperty(MediaDevices.prototype, 'getDisplayMedia');
});

export const phoneApp: StandIn = (context) => events(context).then(() => noScreenCapture(context));

export const androidPhone = inShell(() => {
  const exitApp = () => {
    window.standIns.hasLeftApp = true;
  };
  Object.assign(navigator, { app: { exitApp } });
});

export const iPhone = inEveryFrame(() => {
  Object.defineProperty(navigator, 'platform', { value: 'iPhone' });
  if (window !== top) return;
  window.standIns.device = {
    platform: 'iOS',
    manufacturer: 'Stand-in',
    model: 'iPhone14,2',
    version: '16.5.1',
  };
});
