import { storedRecordings, type RecordingMetadata } from '../../../media/recordings/database.ts';
import type { ChunkHeaders } from '../../../protocol/recordings.ts';
import { pause } from '../../../shared/pause.ts';
import { deliver } from '../../../shared/requests/deliver.ts';
import { isRefusal, statusOf } from '../../../shared/requests/RequestError.ts';
import { state } from '../../../shared/state.ts';
import { askBeforeReload } from '../../core/askBeforeReload.ts';
import type { Shell } from '../../core/shell.ts';
import { failAs, withChunks, type ReadChunks } from './chunks.ts';

/** In ms. The pauses before the second try of a chunk, and the further ones. After the last the upload gives up. */
const PAUSES = [1000, 2000, 4000];
const NEWS_TIME = 5000;

type Needs = Pick<
  Shell,
  'auth' | 'broadcasts' | 'http' | 'line' | 'logger' | 'platform' | 'service' | 'toast'
>;

export const percentOf = (done: number, total: number) =>
  Math.round(Math.min((done / total) * 100, 100)) || 0;

/** Sends recordings chunk by chunk. The server keeps the count, so an upload goes on where an earlier one stopped. */
export function createRecordingUploadService(needs: Needs) {
  const { auth, broadcasts, http, line, logger, platform, service, toast } = needs;
  /** The running uploads, by the recording's id. */
  const uploads = state<ReadonlyMap<string, { life: AbortController; percent: number }>>(new Map());
  const isUploadActive = (id: string) => uploads.get().has(id);
  askBeforeReload(platform, () => uploads.get().size > 0);

  function forget(id: string, life: AbortController) {
    uploads.set(new Map([...uploads.get()].filter(([key, upload]) => key !== id || upload.life !== life)));
  }

  async function getUploadStart(id: string, signal?: AbortSignal): Promise<number> {
    const chunks = Number((await http.call('GET /api/recording/upload/start/:id', { id, signal }))?.chunks);
    if (!Number.isInteger(chunks) || chunks < 0) throw new Error('The server named no chunk to start with.');
    return chunks;
  }

  async function initUpload({ id, chunkLength }: RecordingMetadata, signal: AbortSignal) {
    if (chunkLength === 0) throw new Error('Record-Upload-Service: Invalid chunk length.');
    return deliver(() => getUploadStart(id, signal), { line, signal });
  }

  async function uploadPart(recording: RecordingMetadata, body: Blob, index: number, signal: AbortSignal) {
    const described: ChunkHeaders = {
      'x-file-id': recording.id,
      'x-file-name': recording.name.replace(/[^ -~]/gu, encodeURIComponent),
      'x-call-id': recording.callId,
      'x-start-chunk': index,
      'x-file-size': recording.size,
      'x-chunk-length': recording.chunkLength,
      'x-recording-length': recording.recordingLength,
      'x-owner-id': auth.getCurrentUser()._id ?? '',
    };
    const headers = Object.fromEntries(
      Object.entries(described).map(([name, value]) => [name, String(value)]),
    );
    // With `onProgress` it may take as long as data still moves.
    await http.call('POST /api/recording/', { body, headers, signal, onProgress() {} });
  }

  /** Resolves when the server has confirmed the closing request. */
  async function sendAll(recording: RecordingMetadata, read: ReadChunks, life: AbortController) {
    const { id, chunkLength } = recording;
    const { signal } = life;
    let furthest = -1;
    let repeats = 0;
    let refusal: { error: unknown } | void = undefined;
    for (;;) {
      const index = await initUpload(recording, signal).catch(
        failAs(`Could not initialize upload of local recording (${id}).`),
      );
      // The video was made and deleted, and only its answer got lost: nobody wants it back unasked.
      if (furthest >= chunkLength && index < furthest) throw new Error(`The video of ${id} was deleted.`);
      // Also a chunk that the server took without counting it is a try.
      repeats = index > furthest ? 0 : repeats + 1;
      furthest = Math.max(furthest, index);
      // A chunk out of order is no refusal: the server took the one before, and its answer got lost.
      const isRefused = refusal && isRefusal(refusal.error) && statusOf(refusal.error) !== 409;
      if (repeats > PAUSES.length || isRefused)
        failAs(`Could not upload chunk (${index}) of ${id}.`)(refusal?.error);
      const isClosing = index >= chunkLength;
      const body = isClosing ? new Blob([]) : await read(index, index + 1);
      refusal = await uploadPart(recording, body, index, signal).catch((error: unknown) => ({ error }));
      signal.throwIfAborted();
      if (!refusal && isClosing) return;
      if (!refusal) {
        uploads.set(new Map(uploads.get()).set(id, { life, percent: percentOf(index, chunkLength) }));
        logger.dev(`Record-Service: Uploaded chunk ${index} of ${chunkLength}.`);
      }
      if (refusal || repeats > 0) await pause(PAUSES[repeats] ?? 0);
    }
  }

  async function run(id: string, find: () => Promise<RecordingMetadata>, life: AbortController) {
    const failures = {
      reading: (index: number) => `Could not load chunk (${index}) of ${id}.`,
      decrypting: () => `Could not encrypt local recording (${id}).`,
    };
    const recording = await find();
    await withChunks({ service }, { recording, failures, signal: life.signal }, (read) =>
      sendAll(recording, read, life),
    );
    toast.show({ text: 'service.record.upload.success', type: 'success', delay: NEWS_TIME });
    await storedRecordings.remove(id).catch(logger.error);
  }

  async function stopUpload(id: string): Promise<true> {
    const life = uploads.get().get(id)?.life;
    if (!life) throw new Error('Record-Upload-Service: Download has already been stopped.');
    life.abort();
    forget(id, life);
    return true;
  }

  broadcasts.on('AUTH:RESET', () => {
    for (const id of uploads.get().keys()) void stopUpload(id);
  });

  return {
    uploads: { get: uploads.get, watch: uploads.watch },
    isUploadActive,
    getUploadStart,
    stopUpload,
    /** True when the server has all of it and the local copy is gone. A failure is told here: no screen may be open. */
    async upload(id: string, find: () => Promise<RecordingMetadata>): Promise<boolean> {
      if (isUploadActive(id)) return false;
      const life = new AbortController();
      uploads.set(new Map(uploads.get()).set(id, { life, percent: 0 }));
      try {
        await run(id, find, life);
        return true;
      } catch (error) {
        if (life.signal.aborted) return false;
        logger.error(error);
        toast.show({ text: 'service.record.upload.error', type: 'error', delay: NEWS_TIME });
        return false;
      } finally {
        forget(id, life);
      }
    },
  };
}
