import { inEveryFrame, inShell } from './standIn.ts';

declare global {
  interface StandIns {
    /** What the page sent to the main process, in turn. */
    toMainProcess: { name: string; content: unknown }[];
    fromMainProcess(name: string, content?: unknown): void;
  }
}

/** Documented behaviour of Electron's `ipcRenderer`; the messages are those that the program promises to the page. */
export const desktopProgram = inShell(() => {
  type Listener = (event: object, content: unknown) => void;
  let listeners: { name: string; listener: Listener }[] = [];
  const toMainProcess: StandIns['toMainProcess'] = [];
  const fromMainProcess = (name: string, content?: unknown) => {
    for (const one of listeners) if (one.name === name) one.listener({}, content);
  };
  const ipcRenderer = {
    send(name: string, content: unknown) {
      toMainProcess.push({ name, content: structuredClone(content) });
      if (name === 'reloadPage') location.reload();
    },
    on: (name: string, listener: Listener) => void listeners.push({ name, listener }),
    removeListener(name: string, listener: Listener) {
      listeners = listeners.filter((one) => one.name !== name || one.listener !== listener);
    },
  };

  Object.assign(window, {
    standIns: { toMainProcess, fromMainProcess, tell: fromMainProcess },
    desktopModules: { electron: { ipcRenderer, remote: { app: { getVersion: () => '4.4.0' } } } },
    nodeRequire(name: keyof DesktopModules) {
      if (!(name in window.desktopModules)) throw new Error(`Cannot find module '${name}'`);
      return window.desktopModules[name];
    },
  });
});

/**
 * Documented behaviour of Electron: from version 14 on its pages have no `remote`, from 17 on no list of the screens. The
 * browser's own picker answers only where the program has made one.
 */
export const noScreenList = inShell(() => {
  Reflect.deleteProperty(window.desktopModules.electron, 'remote');
  Reflect.deleteProperty(window.desktopModules.electron, 'desktopCapturer');
});

export const noScreenPicker = inEveryFrame(() => {
  if (!navigator.mediaDevices) return;
  navigator.mediaDevices.getDisplayMedia = async () => {
    throw new DOMException('Not supported', 'NotSupportedError');
  };
});
