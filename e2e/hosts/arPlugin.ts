import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    /** The launch that the page asked for; `arView.ts` plays the view itself. */
    arLaunch?: { connection: string; close(): void; fail(): void };
  }
}

/** Plays the plugin of the phone apps: one call launches the view, and its answers go on while the view is open. */
export const arPlugin = inShell(() => {
  type Tell = (message: string) => void;
  Object.assign(window, {
    UnityAR: {
      sendMessage(target: string, method: string, connection: string, done: Tell, failed: Tell) {
        if (target !== 'Services' || method !== 'JoinCallViaCordova' || typeof connection !== 'string') {
          return void setTimeout(failed, 0, 'No such receiver');
        }
        const end = (tell: Tell, message: string) => () => {
          window.standIns.arLaunch = undefined;
          tell(message);
        };
        window.standIns.arLaunch = {
          connection,
          close: end(done, 'UNITY UNLOAD'),
          fail: end(failed, 'No tracking'),
        };
        setTimeout(done, 0, 'Launched');
      },
    },
  });
});
