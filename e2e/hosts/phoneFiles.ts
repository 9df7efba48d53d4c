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

/**
 * Documented behaviour of the file plugin: its own `File` and `FileReader` take the places of the window's, its writer
 * knows a Blob of this window only and stores all else as JSON, and it refuses names with ":" and those that are too
 * long for the disk.
 */
export const phoneFiles = inShell(() => {
  type Done<Answer = void> = (answer: Answer) => void;
  const NOT_FOUND = { code: 1 };
  const NOT_READABLE = { code: 4 };
  const ENCODING = { code: 5 };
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

  /** A record about a stored file, and no Blob. */
  function PluginFile(this: object, name: string, localURL: string, type: string) {
    Object.assign(this, { name, localURL, type });
  }

  function PluginReader(this: { result: unknown; onload?(): void; onerror?(error: object): void }) {
    Object.assign(this, {
      result: null,
      readAsArrayBuffer: async (file: Blob | { localURL: string }) => {
        const content = file instanceof Blob ? file : files.get(file.localURL);
        if (!content) return this.onerror?.(NOT_FOUND);
        this.result = await content.arrayBuffer();
        this.onload?.();
      },
    });
  }

  const entryOf = (address: string): object => ({
    getFile(
      name: string,
      { create, exclusive }: Record<string, boolean>,
      done: Done<object>,
      failed: Done<object>,
    ) {
      const isThere = files.has(address + name);
      if (name.includes(':')) return failed(ENCODING);
      if (new TextEncoder().encode(name).length > 255) return failed(NOT_READABLE);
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
          const stored = content instanceof Blob ? content : new Blob([JSON.stringify(content)]);
          if (!isStorageFull) files.set(address, stored);
          setTimeout(() => {
            if (isStorageFull) writer.onerror(NO_SPACE);
            writer.onwriteend();
          });
        },
      };
      done(writer);
    },
    file: (done: Done<object>) =>
      done(Reflect.construct(PluginFile, ['file', address, files.get(address)?.type ?? ''])),
    remove(done: Done) {
      files.delete(address);
      done();
    },
  });

  window.standIns.files = files;
  window.cordova.file = folders;
  Object.assign(window, {
    File: PluginFile,
    FileReader: PluginReader,
    resolveLocalFileSystemURL: (address: string, done: Done<object>, failed: Done<object>) =>
      setTimeout(() =>
        isFolder(address) || files.has(address) ? done(entryOf(address)) : failed(NOT_FOUND),
      ),
  });
});
