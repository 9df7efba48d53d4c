import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    /** Every route that the page chose, in turn. */
    audioRoutes: string[];
  }
}

/** Documented behaviour of the plugin: it knows two routes, and refuses any other name. */
export const audioRoute = inShell(() => {
  const chosen: string[] = (window.standIns.audioRoutes = []);
  window.cordova.plugins.audioroute = {
    currentOutputs: (done: (outputs: string[]) => void) => setTimeout(done, 0, ['builtin-receiver']),
    overrideOutput(id: string, done: () => void, failed: (error: string) => void) {
      if (id !== 'speaker' && id !== 'default') return void setTimeout(failed, 0, `No route ${id}`);
      chosen.push(id);
      setTimeout(done);
    },
  };
});
