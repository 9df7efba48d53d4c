import { fieldsOf } from '../../shared/checks/fieldsOf.ts';
import { desktopModule } from '../desktopHost.ts';

type Log = (text: string) => void;

const inFolder = (...name: string[]) =>
  desktopModule('path').join(desktopModule('os').homedir(), 'recorded_sessions', ...name);

/** Nothing when the name is taken. */
const unlessTaken = <Made>(making: Promise<Made>) =>
  making.then(
    (made) => ({ made }),
    (error: unknown) => (fieldsOf(error).code === 'EEXIST' ? undefined : Promise.reject(error)),
  );

export async function makeFolder(log: Log): Promise<void> {
  if (await unlessTaken(desktopModule('fs').promises.mkdir(inFolder()))) log('RECORDER: DIRECTORY MKDIR');
}

/** Never overwrites: a name that is taken gets a number. */
async function createFile(name: string, log: Log) {
  await makeFolder(log);
  for (let count = 1; ; count++) {
    const path = inFolder(count === 1 ? name : name.replace(/(\.\w+)?$/, `-${count}$1`));
    const file = await unlessTaken(desktopModule('fs').promises.open(path, 'wx'));
    if (file) return { path, file: file.made };
  }
}

/** A file that grows with its recording, so that what it has outlasts the program. */
export function growingFile(name: string, log: Log) {
  let creation: ReturnType<typeof createFile> | undefined;
  let hasContent = false;
  let last = Promise.resolve();

  async function write(slice: Blob) {
    const content = new Uint8Array(await slice.arrayBuffer());
    const { file } = await (creation ??= createFile(name, log));
    await file.writeFile(content);
    hasContent = true;
  }

  async function finish({ path, file }: Awaited<ReturnType<typeof createFile>>) {
    await file.close();
    if (!hasContent) await desktopModule('fs').promises.unlink(path);
  }

  return {
    /** After a failure nothing more is written: with a gap the rest would not play. */
    add: (slice: Blob): Promise<void> => (last = last.then(() => write(slice))),
    /** Tells whether there is anything to play. */
    async close(): Promise<boolean> {
      await last.catch(() => {});
      await creation?.then(finish).catch(() => {});
      return hasContent;
    },
  };
}

export async function saveInFolder(name: string, media: Blob, log: Log): Promise<void> {
  const file = growingFile(name, log);
  await file.add(media).finally(file.close);
}

export const openFolder = () => desktopModule('electron').shell.openPath(`${inFolder()}/`);
