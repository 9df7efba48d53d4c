import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    /** What the phone has stored, by address. */
    files: Map<string, Blob>;
    /** No file can be written. */
    isStorageFull?: boolean;
  }
}

export const phoneFiles = inShell(() => {
  type Done<Answer = void> = (answer: Answer) => void;
  const NOT_FOUND = { code: 1 };
  const NO_SPACE = { code: 10 };
  const PATH_EXISTS = { code: 12 };
  const files = new Map<string, Blob>();
  const folders = {
    cacheDirectory: 'file:///cache/',
    tempDirectory: 'file:///tmp/',
    externalRootDirectory: 'file:///storage/',
  };
  const isFolder = (address: string) =>
    [...Object.values(folders), 'file:///storage/Download/'].includes(address);

  const entryOf = (address: string): object => ({
    getFile(
      name: string,
      { create, exclusive }: Record<string, boolean>,
      done: Done<object>,
      failed: Done<object>,
    ) {
      const isThere = files.has(address + name);
      if (!isFolder(address) || name.includes('/') || !(create || isThere)) return failed(NOT_FOUND);
      if (isThere && create && exclusive) return failed(PATH_EXISTS);
      if (!isThere) files.set(address + name, new Blob());
      done(entryOf(address + name));
    },
    createWriter(done: Done<object>) {
      const writer = {
        onwriteend() {},
        onerror(_error: object) {},
        write(content: Blob) {
          const { isStorageFull } = window.standIns;
          if (!isStorageFull) files.set(address, content);
          setTimeout(() => {
            if (isStorageFull) writer.onerror(NO_SPACE);
            writer.onwriteend();
          });
        },
      };
      done(writer);
    },
    file: (done: Done<Blob | undefined>) => done(files.get(address)),
    remove(done: Done) {
      files.delete(address);
      done();
    },
  });

  window.standIns.files = files;
  window.cordova.file = folders;
  Object.assign(window, {
    resolveLocalFileSystemURL: (address: string, done: Done<object>, failed: Done<object>) =>
      setTimeout(() =>
        isFolder(address) || files.has(address) ? done(entryOf(address)) : failed(NOT_FOUND),
      ),
  });
});
