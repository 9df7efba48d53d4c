import type { startDecryption } from '../../src/media/recordings/backgroundCipher.ts';
import { decryptString } from '../../src/media/recordings/cipher.ts';
import type { RecordingChunk, RecordingMetadata } from '../../src/media/recordings/database.ts';
import { bundle } from './bundle.ts';
import type { Person } from './person.ts';

declare global {
  interface Window {
    backgroundCipher: { startDecryption: typeof startDecryption };
  }
}

export const button = ({ widgets }: Person, name: string) =>
  widgets.getByRole('button', { name, exact: true });

export async function startRecording(asker: Person, other: Person, choice = 'Video transmission') {
  await button(asker, 'Start recording').click();
  await button(other, 'Agree').click();
  await button(asker, choice).click();
}

/** All records of one store of the device's database; it is not created by looking. */
const recordsOf = <Entry>({ page }: Person, store: string) =>
  page.evaluate(async (name): Promise<Entry[]> => {
    if (!(await indexedDB.databases()).some((known) => known.name === 'noxa')) return [];
    const answer = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => request.addEventListener('success', () => resolve(request.result)));
    const database = await answer(indexedDB.open('noxa', 4));
    return answer(database.transaction(name).objectStore(name).getAll());
  }, store);

export const recordingsOf = (somebody: Person) => recordsOf<RecordingMetadata>(somebody, 'recordings');

/** Deletes the recordings, as the browser does when people clear its data. */
export const clearRecordings = ({ page }: Person) =>
  page.evaluate(async () => {
    const database = await new Promise<IDBDatabase>((resolve) => {
      const request = indexedDB.open('noxa', 4);
      request.addEventListener('success', () => resolve(request.result));
    });
    const transaction = database.transaction(['recordings', 'recordingChunks'], 'readwrite');
    for (const name of transaction.objectStoreNames) transaction.objectStore(name).clear();
    await new Promise((resolve) => transaction.addEventListener('complete', resolve));
    database.close();
  });

async function decryptInWorker({ page }: Person, ciphertexts: string[], key: string) {
  await page.evaluate(await bundle('src/media/recordings/backgroundCipher.ts', 'backgroundCipher'));
  return page.evaluate(
    async (task) => {
      const life = new AbortController();
      const decryptData = window.backgroundCipher.startDecryption(task.key, 'video/webm', life.signal);
      const piece = await decryptData(task.ciphertexts).finally(() => life.abort());
      return new Uint8Array(await piece.arrayBuffer());
    },
    { ciphertexts, key },
  );
}

/** Owner and media of the device's only recording, opened with the key that the server keeps. */
export async function decryptRecording(somebody: Person) {
  const key = await somebody.page.evaluate(async () => {
    const headers = { Authorization: `Bearer ${JSON.parse(localStorage.getItem('ngStorage-token')!)}` };
    return (await fetch('/api/users/me/encryptionKey', { headers })).text();
  });
  const [recording] = await recordingsOf(somebody);
  const chunks = await recordsOf<RecordingChunk & { data: string }>(somebody, 'recordingChunks');
  const ciphertexts = chunks.slice(0, recording!.chunkLength).map(({ data }) => data);
  const media = Buffer.from(await decryptInWorker(somebody, ciphertexts, key));
  return { ...recording!, owner: await decryptString(recording!.encryptionTest, key), media };
}

/** Plays media to their end: how many different pictures they show, and how loud they begin and end. */
export const play = ({ page }: Person, media: Buffer) =>
  page.evaluate(async (base64) => {
    const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
    const video = document.body.appendChild(document.createElement('video'));
    Object.assign(video, { src: URL.createObjectURL(new Blob([bytes])), muted: true, playbackRate: 2 });
    const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 48 });
    const pictures = new Set<string>();
    video.addEventListener('timeupdate', () => {
      canvas.getContext('2d')!.drawImage(video, 0, 0, 64, 48);
      pictures.add(canvas.toDataURL());
    });
    await new Promise((resolve, reject) => {
      video.addEventListener('ended', resolve);
      video.addEventListener('error', () => reject(new Error(video.error?.message)));
      video.play().catch(reject);
    });
    const sound = await new AudioContext().decodeAudioData(bytes.buffer);
    const samples = sound.getChannelData(0);
    const threeSeconds = 3 * sound.sampleRate;
    const loudness = [samples.subarray(0, threeSeconds), samples.subarray(-threeSeconds)].map((stretch) =>
      stretch.reduce((most, sample) => Math.max(most, sample), 0),
    );
    return { pictures: pictures.size, loudness, seconds: video.currentTime };
  }, media.toString('base64'));
