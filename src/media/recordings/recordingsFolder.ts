import { fieldsOf } from '../../shared/checks/fieldsOf.ts';
import { desktopModule } from '../desktopHost.ts';

const inFolder = (...name: string[]) =>
  desktopModule('path').join(desktopModule('os').homedir(), 'recorded_sessions', ...name);

/** False when the name is taken. */
const isMade = (making: Promise<void>) =>
  making.then(
    () => true,
    (error: unknown) => (fieldsOf(error).code === 'EEXIST' ? false : Promise.reject(error)),
  );

export async function makeFolder(log: (text: string) => void): Promise<void> {
  if (await isMade(desktopModule('fs').promises.mkdir(inFolder()))) log('RECORDER: DIRECTORY MKDIR');
}

/** Never overwrites: a name that is taken gets a number. */
export async function saveInFolder(name: string, media: Blob, log: (text: string) => void): Promise<void> {
  const files = desktopModule('fs').promises;
  await makeFolder(log);
  const content = new Uint8Array(await media.arrayBuffer());
  for (let count = 1; ; count++) {
    const free = count === 1 ? name : name.replace(/(\.\w+)?$/, `-${count}$1`);
    if (await isMade(files.writeFile(inFolder(free), content, { flag: 'wx' }))) return;
  }
}

export const openFolder = () => desktopModule('electron').shell.openPath(`${inFolder()}/`);
