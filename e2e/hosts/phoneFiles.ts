import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    /** What the phone has stored, by address. */
    files: Map<string, Blob>;
  }
}

export const phoneFiles = inShell(() => {
  type Done<Answer = void> = (answer: Answer) => void;
  const NOT_FOUND = { code: 1 };
  const files = new Map<string, Blob>();
  const folders = {
    cacheDirectory: 'file:///cache/',
    tempDirectory: 'file:///tmp/',
    externalRootDirectory: 'file:///storage/',
  };
  const isFolder = (address: string) =>
    [...Object.values(folders), 'file:///storage/Download/'].includes(address);

  const entryOf = (address: string): object => ({
    getFile(name: string, { create }: { create?: boolean }, done: Done<object>, failed: Done<object>) {
      if (!isFolder(address) || name.includes('/') || !(create || files.has(address + name)))
        failed(NOT_FOUND);
      else done(entryOf(address + name));
    },
    createWriter(done: Done<object>) {
      const writer = {
        onwriteend() {},
        write(content: Blob) {
          files.set(address, content);
          setTimeout(() => writer.onwriteend());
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
