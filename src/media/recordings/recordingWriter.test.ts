/*
 * Runs the recording writer against an `append` that keeps everything in arrays. `writing` hands
 * over all slices at once, without waiting, so a test looks at the arrays only after `finish` has
 * settled.
 */
import { expect, test, vi } from 'vitest';

import type { RecordingChunk, RecordingMetadata } from './database.ts';
import { createRecordingWriter } from './recordingWriter.ts';

const FIRST = { id: 'R', name: '', ownerId: '', callId: '', encryptionTest: '', created: new Date() };

/** Each letter of a slice becomes a piece. */
const letters = async (slice: Blob) => (await slice.text()).split('');

function writing({ isEncrypted = true, failsAt = -1, encrypt = letters, slices = ['abc', '', 'de'] } = {}) {
  const counts: number[][] = [];
  const chunks: RecordingChunk[] = [];
  const onFailure = vi.fn();
  let writes = 0;
  async function append({ chunkLength, size }: RecordingMetadata, more: RecordingChunk[]) {
    // Writes count from 0, so the default of -1 never fails.
    if (writes++ === failsAt) throw new Error('full');
    counts.push([chunkLength, size]);
    chunks.push(...more);
  }
  const writer = createRecordingWriter(
    { ...FIRST, isEncrypted, chunkLength: 0, recordingLength: 0, size: 0 },
    {
      database: { append },
      encrypt,
      onFailure,
    },
  );
  for (const slice of slices) writer.write(new Blob([slice]));
  return { writer, counts, chunks, onFailure };
}

test('pieces are numbered without gaps, and the counts are stored with every slice', async () => {
  const { writer, counts, chunks } = writing();
  await writer.finish();
  expect(chunks).toMatchObject('abcde'.split('').map((data, chunkNumber) => ({ chunkNumber, data })));
  // Pairs of chunk count and bytes. The empty slice in the middle adds no piece but is still
  // stored, which repeats the counts.
  expect(counts).toEqual([
    [3, 3],
    [3, 3],
    [5, 5],
  ]);
});

test('slices are encrypted side by side, and stored in their order', async () => {
  const answers: ((pieces: string[]) => void)[] = [];
  const { writer, chunks } = writing({ encrypt: () => new Promise((answer) => answers.push(answer)) });
  // Answered last to first. All three resolvers must exist by now, so this also breaks if a
  // slice's encryption waits for the one before.
  for (const place of [2, 1, 0]) answers[place]!([`piece ${place}`]);
  await writer.finish();
  expect(chunks.map(({ data }) => data)).toEqual(['piece 0', 'piece 1', 'piece 2']);
});

test('without encryption each slice is one chunk, an empty one too', async () => {
  const { writer, counts } = writing({ isEncrypted: false });
  await writer.finish();
  // Three slices make three chunks, of 3 + 0 + 2 = 5 bytes.
  expect(counts.at(-1)).toEqual([3, 5]);
});

test.each([true, false])(
  'nothing is stored before there is something to play (encrypted: %s)',
  async (isEncrypted) => {
    // The empty first slice is dropped before any write, so `a` becomes chunk 0.
    const { writer, counts } = writing({ isEncrypted, slices: ['', 'a'] });
    await writer.finish();
    expect(counts).toEqual([[1, 1]]);
  },
);

test('after a write that failed nothing more is stored', async () => {
  const { writer, counts, onFailure } = writing({ failsAt: 1 });
  // The second write fails. The third slice is encrypted too, but its turn passes the same error
  // on without calling `append`, so only the first counts remain.
  await expect(writer.finish()).rejects.toThrow('Failed to save encrypted recording chunk.');
  expect(counts).toEqual([[3, 3]]);
  expect(onFailure).toHaveBeenCalled();
});
