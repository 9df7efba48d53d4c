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
    async open(path: string, flags = 'r') {
      await disk.awake;
      if (!hasParent(path)) throw failure('ENOENT');
      if (flags.includes('x') && disk.files.has(path)) throw failure('EEXIST');
      disk.files.set(path, new Uint8Array());
      return {
        async writeFile(content: Uint8Array) {
          await disk.awake;
          if (disk.isFull) throw failure('ENOSPC');
          const before = disk.files.get(path)!;
          const whole = new Uint8Array(before.length + content.length);
          whole.set(before);
          whole.set(content, before.length);
          disk.files.set(path, whole);
        },
        async close() {},
      };
    },
    async unlink(path: string) {
      if (!disk.files.delete(path)) throw failure('ENOENT');
    },
  };

  Object.assign(window.desktopModules, {
    fs: { promises },
    os: { homedir: () => '/home/eve' },
    path: { join: (...parts: string[]) => parts.join('/') },
  });
  window.desktopModules.electron.shell = { openPath: async (path: string) => (disk.opened.push(path), '') };
});
