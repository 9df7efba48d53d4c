import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    disk: {
      files: Map<string, Uint8Array>;
      opened: string[];
      isFull: boolean;
      /** Nothing is written before it. */
      awake: Promise<void>;
    };
  }
}

/** Node's own file calls and their error codes, on a home folder that goes with the page; and the system's file manager. */
export const desktopDisk = inShell(() => {
  const disk: StandIns['disk'] = (window.standIns.disk = {
    files: new Map(),
    opened: [],
    isFull: false,
    awake: Promise.resolve(),
  });
  const folders = new Set(['/home/eve']);
  const failure = (code: string) => Object.assign(new Error(code), { code });
  const hasParent = (path: string) => folders.has(path.replace(/\/[^/]*$/, ''));

  const promises = {
    async mkdir(path: string) {
      await disk.awake;
      if (folders.has(path)) throw failure('EEXIST');
      if (!hasParent(path)) throw failure('ENOENT');
      folders.add(path);
    },
    async writeFile(path: string, content: Uint8Array, { flag = 'w' } = {}) {
      await disk.awake;
      if (!hasParent(path)) throw failure('ENOENT');
      if (flag.includes('x') && disk.files.has(path)) throw failure('EEXIST');
      if (disk.isFull) throw failure('ENOSPC');
      disk.files.set(path, content);
    },
  };

  Object.assign(window.desktopModules, {
    fs: { promises },
    os: { homedir: () => '/home/eve' },
    path: { join: (...parts: string[]) => parts.join('/') },
  });
  window.desktopModules.electron.shell = { openPath: async (path: string) => (disk.opened.push(path), '') };
});
