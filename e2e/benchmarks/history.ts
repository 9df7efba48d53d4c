import { readFileSync } from 'node:fs';

import { openRecords } from '../../platform/core/records.ts';
import { openCallRecords } from '../../platform/features/records/table.ts';
import type * as cipher from '../../src/media/recordings/cipher.ts';
import type * as database from '../../src/media/recordings/database.ts';
import { bundle } from '../roads/bundle.ts';
import { benchmark, print } from '../roads/figures.ts';
import { openFiles, showView, topDialog } from '../roads/fileRoads.ts';
import { closeHistory } from '../roads/historyRoads.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

declare global {
  interface Window {
    cipher: typeof cipher;
    database: typeof database;
  }
}

const HOUR = 3_600_000;
const KEY = 'benchmark';

function prepare(folder: string) {
  const records = openRecords(folder);
  const calls = openCallRecords(records);
  const known = calls.all().filter(({ owner }) => owner._id === 'expert');
  records.together(() => {
    for (let place = 0; place < 2000; place++) {
      const call = known[place % known.length]!;
      calls.save({ ...call, _id: `call-${place}`, startedAt: call.startedAt - (place + 1) * HOUR });
    }
  });
  records.users.save({ ...records.users.get('expert')!, encryptionKey: KEY });
  records.close();
}

/** A short clip, and behind it what makes it as large as a long recording. */
async function storeRecording({ page }: Person, megabytes: number) {
  await page.evaluate(await bundle('src/media/recordings/cipher.ts', 'cipher'));
  await page.evaluate(await bundle('src/media/recordings/database.ts', 'database'));
  const task = { key: KEY, megabytes, clip: [...readFileSync('e2e/files/clip.webm')] };
  await page.evaluate(async ({ key, megabytes, clip }) => {
    const { encryptPieces, encryptString } = window.cipher;
    const noise = Uint8Array.from({ length: 1_000_000 }, () => Math.random() * 256);
    const filler = await encryptPieces(new Blob([noise]), key);
    const pieces = await encryptPieces(new Blob([Uint8Array.from(clip)]), key);
    for (let count = 0; count < megabytes; count++) pieces.push(...filler);
    const recording = {
      id: 'long',
      name: 'long.webm',
      ownerId: 'expert',
      callId: '',
      created: new Date(),
      isEncrypted: true,
      encryptionTest: await encryptString('expert', key),
      chunkLength: pieces.length,
      recordingLength: 160_000,
      size: megabytes * noise.length,
    };
    const chunks = pieces.map((data, chunkNumber) => ({ recordingID: 'long', chunkNumber, data }));
    await window.database.recordingsDatabase.append(recording, chunks);
  }, task);
}

/** Runs in the page: presses, and watches until `selector` finds something that is ready. */
function timeUntil(control: HTMLElement, selector: string) {
  return new Promise<{ time: number; longestTask: number }>((resolve) => {
    let longestTask = 0;
    new PerformanceObserver((list) => {
      longestTask = Math.max(longestTask, ...list.getEntries().map(({ duration }) => duration));
    }).observe({ type: 'longtask' });
    const start = performance.now();
    const look = () => {
      const found = document.querySelector(selector);
      const isReady = found instanceof HTMLVideoElement ? found.readyState >= found.HAVE_CURRENT_DATA : found;
      if (isReady) resolve({ time: performance.now() - start, longestTask });
      else requestAnimationFrame(look);
    };
    control.click();
    look();
  });
}

benchmark(import.meta.url, async (platform) => {
  prepare(platform.data);
  const expert = await person(platform.address);
  const { page } = expert;
  await arriveAs(expert, 'expert');

  await page.getByRole('button', { name: 'Menu' }).click();
  const history = await page
    .getByRole('button', { name: 'Call history' })
    .evaluate(timeUntil, 'article.call-detail');
  print('A history of 2,000 calls, to its first record', history.time, 'ms');
  await closeHistory(expert);

  const calls = JSON.stringify(Array.from({ length: 15 }, (_, place) => `demo-call-${place}`));
  const asked = Date.now();
  await (
    await page.request.get('/api/callControl/export/pdf', { params: { calls }, failOnStatusCode: true })
  ).body();
  print('The first PDF, of 15 calls', Date.now() - asked, 'ms');

  await storeRecording(expert, 50);
  await openFiles(expert);
  await showView(expert, 'Local recordings');
  const tile = topDialog(expert).getByRole('button', { name: /^\d.*long\.webm/ });
  const recording = await tile.evaluate(timeUntil, '.file-preview-content video');
  print('An encrypted recording of 50 MB, to its first picture', recording.time, 'ms');
  print('Its longest task above 50 ms', recording.longestTask, 'ms');
  await expert.leave();
});
