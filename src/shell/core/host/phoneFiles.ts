import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { inTime } from '../../../shared/pause.ts';
import type { Host, LocalFiles, NativeSound } from './host.ts';

type Done<Answer = void> = (answer: Answer) => void;
type Failed = (error: unknown) => void;

interface Writer {
  onwriteend: (() => void) | null;
  onerror: Failed | null;
  write(content: Blob): void;
}

/** A folder or a file. */
interface Entry {
  getFile(name: string, options: object, done: Done<Entry>, failed: Failed): void;
  createWriter(done: Done<Writer>, failed: Failed): void;
  file(done: Done<Blob>, failed: Failed): void;
  remove(done: Done, failed: Failed): void;
}

interface Plugins {
  cordova?: { file?: Record<'cacheDirectory' | 'tempDirectory' | 'externalRootDirectory', string | null> };
  resolveLocalFileSystemURL?(address: string, done: Done<Entry>, failed: Failed): void;
  Media?: new (path: string, done: Done, failed: Failed, onStatus: Done<number>) => NativeSound;
  camera?: { getPicture(done: Done<string>, failed: Failed, options: object): void };
}

/** The camera plugin's numbers for: a file's address, the camera itself, all kinds of media, JPEG. */
const PHOTO = { destinationType: 1, sourceType: 1, mediaType: 2, encodingType: 0 };

/** In ms. A folder or a file must be found in this time; its content may take longer. */
const LONGEST_ANSWER = 10_000;

const step = <Answer = void>(failure: string, ask: (done: Done<Answer>, failed: Failed) => void) =>
  new Promise<Answer>(ask).catch((cause: unknown) => {
    throw new Error(`File-Service: ${failure} ${JSON.stringify(cause)}`, { cause });
  });

const ignore = () => {};

/** The file plugin's code for a name that is taken. */
const PATH_EXISTS = 12;
const MOST_NAMESAKES = 1000;

/** Makes "plan.pdf", or else "plan (1).pdf", and so on. */
async function createFile(folder: Entry, wanted: string) {
  for (let count = 0; ; count++) {
    const name = count === 0 ? wanted : wanted.replace(/(\.[^.]*)?$/, ` (${count})$1`);
    const entry = await step<Entry | undefined>('Could not get local file.', (done, failed) =>
      folder.getFile(name, { create: true, exclusive: true }, done, (error) =>
        fieldsOf(error).code === PATH_EXISTS && count < MOST_NAMESAKES ? done(undefined) : failed(error),
      ),
    );
    if (entry) return { entry, name };
  }
}

function localFiles({ cordova, resolveLocalFileSystemURL: resolve }: Plugins): LocalFiles | undefined {
  if (!cordova?.file || !resolve) return undefined;
  const { cacheDirectory, tempDirectory, externalRootDirectory } = cordova.file;
  const folders = {
    cache: cacheDirectory ?? '',
    temporary: tempDirectory ?? '',
    downloads: `${externalRootDirectory}Download/`,
  };
  const find = async (address: string) => {
    const finding = step<Entry>('Could not resolve local file system url.', (done, failed) =>
      resolve(address, done, failed),
    );
    const entry = await inTime(finding, LONGEST_ANSWER);
    if (!entry) throw new Error('No answer');
    return entry;
  };

  return {
    folders,
    async read(address) {
      const entry = await find(address);
      const file = await step<Blob>('Could not get local file.', (done, failed) => entry.file(done, failed));
      // The plugin's file is no real one: only the reader, which it replaces, gets at the content.
      const reader = new FileReader();
      await step('Could not read local file.', (done, failed) => {
        Object.assign(reader, { onload: done, onerror: failed });
        reader.readAsArrayBuffer(file);
      });
      return new Blob([reader.result ?? ''], { type: file.type });
    },
    async write(place, wanted, content) {
      const { entry, name } = await createFile(await find(folders[place]), wanted);
      // The plugin takes no Blob of another window for one, and would store "{}".
      const own = new Blob([content]);
      await step('Could not write to local file.', (done, failed) =>
        entry.createWriter(
          (writer) => Object.assign(writer, { onwriteend: done, onerror: failed }).write(own),
          failed,
        ),
      ).catch((error: unknown) => {
        // The empty file would pass for the download, and hold its name.
        entry.remove(ignore, ignore);
        throw error;
      });
      return folders[place] + name;
    },
    async remove(address) {
      const entry = await find(address);
      await step('Could not remove local file.', (done, failed) => entry.remove(done, failed));
    },
  };
}

/** What the phone apps' plugins do with files: keep them, take a photo, record and play a sound. */
export function phoneFiles(): Pick<Host, 'files' | 'openSound' | 'takePhoto'> {
  const page = globalThis as Plugins;
  const { camera } = navigator as Plugins;
  const { Media } = page;
  return {
    files: localFiles(page),
    ...(Media && {
      openSound: (path, { onDone, onError, onStatus }) => new Media(path, onDone, onError, onStatus),
    }),
    ...(camera && {
      takePhoto: ({ allowEdit }) =>
        new Promise((done, failed) =>
          camera.getPicture(done, failed, {
            ...PHOTO,
            quality: 100,
            allowEdit,
            saveToPhotoAlbum: false,
            correctOrientation: true,
          }),
        ),
    }),
  };
}
