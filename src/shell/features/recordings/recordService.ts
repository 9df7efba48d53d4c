import { storedRecordings, type RecordingMetadata } from '../../../media/recordings/database.ts';
import { withDuration } from '../../../shared/webmDuration.ts';
import { createQueue } from '../../../ui/files/queue.ts';
import type { Shell } from '../../core/shell.ts';
import { failAs, withChunks } from './chunks.ts';
import { createEncryptionService } from './encryptionService.ts';
import { createRecordingUploadService } from './recordingUploadService.ts';

export interface LocalRecording extends RecordingMetadata {
  localeCreated: string;
  /** What is stored is only its beginning. */
  isRunning: boolean;
}

/**
 * With fewer chunks at once, the ways to the database and to the worker take longer than the work. With many more, the
 * page would be held up.
 */
const CHUNKS_AT_ONCE = 10;
const NO_DATABASE =
  "Your browser doesn't support a stable version of IndexedDB. Recording feature will not be available.";

type Needs = Pick<Shell, 'app' | 'auth' | 'fileService' | 'logger' | 'service'>;

/** The record of a recording that was never ended properly may say 0. */
const counted = async (recording: RecordingMetadata): Promise<RecordingMetadata> => ({
  ...recording,
  chunkLength: await storedRecordings
    .countChunks(recording.id)
    .catch(failAs(`Could not get chunks of recording (${recording.id}).`)),
});

async function find(id: string): Promise<RecordingMetadata> {
  const recording = await storedRecordings
    .get(id)
    .catch(failAs(`Could not get local recording (${id}) from store.`));
  if (!recording) throw new Error(`Record-Service: Could not find recording with id ${id}.`);
  return counted(recording);
}

/** The recordings that the conference has left on this device. */
export function createRecordService({ app, auth, fileService, logger, service }: Needs) {
  const { decryptString } = service(createEncryptionService);
  const { isUploadActive, stopUpload, upload } = service(createRecordingUploadService);

  /** A recording that was made under another key fails here, or gives another text. */
  const isOwn = ({ encryptionTest }: RecordingMetadata) =>
    decryptString(encryptionTest).then(
      (owner) => owner === auth.getCurrentUser()._id,
      () => false,
    );

  async function getAllLocalRecordings(): Promise<LocalRecording[]> {
    if (!globalThis.indexedDB) {
      logger.info(NO_DATABASE);
      return [];
    }
    // Asked first, or what ends meanwhile would pass for whole.
    const running = await storedRecordings.running();
    const all = await storedRecordings.all().catch(failAs('Could not open IndexedDB store.'));
    const owned = await Promise.all(all.map(isOwn));
    const recordings = await Promise.all(all.filter((_, place) => owned[place]).map(counted));
    return recordings.map((one) => ({
      ...one,
      localeCreated: String(app.toLocaleString(one.created) ?? ''),
      isRunning: running.has(one.id),
    }));
  }

  /** The whole media, with their duration written in. */
  async function getRecordingData(recording: RecordingMetadata, signal?: AbortSignal): Promise<Blob> {
    const { id, chunkLength, mimeType, name, recordingLength } = await counted(recording);
    // Some browsers play nothing without a type, and the name tells it.
    const [, ending] = /\.(mp4|webm)$/.exec(name) ?? [];
    const type = mimeType ?? (ending && `video/${ending}`);
    if (chunkLength === 0) throw new Error(`Record-Service: Nothing is stored of recording (${id}).`);
    const failures = {
      reading: (index: number) => `Could not request chunk (${index}) of local recording (${id}).`,
      decrypting: () => 'Could not decrypt chunks from recording file.',
    };
    const pieces = await withChunks({ service }, { recording, failures, signal }, (read) => {
      // Two pieces are under way at a time, so the worker never waits for its next task.
      const inTurn = createQueue(2);
      const piece = (first: number) =>
        inTurn(() => read(first, Math.min(first + CHUNKS_AT_ONCE, chunkLength)));
      const length = Math.ceil(chunkLength / CHUNKS_AT_ONCE);
      return Promise.all(Array.from({ length }, (_, place) => piece(place * CHUNKS_AT_ONCE)));
    });
    const media = await withDuration(new Blob(pieces, { type }), recordingLength).catch(
      failAs('Could not combine decrypted chunks to recording file.'),
    );
    signal?.throwIfAborted();
    return media;
  }

  async function downloadProvidedData(media: Blob, name: string): Promise<void> {
    const address = URL.createObjectURL(media);
    await fileService.downloadURL(address, name).finally(() => URL.revokeObjectURL(address));
  }

  return {
    getAllLocalRecordings,
    isWhole: storedRecordings.isWhole,
    getRecordingData,
    downloadProvidedData,
    async download(id: string, signal?: AbortSignal): Promise<void> {
      const recording = await find(id);
      const media = await getRecordingData(recording, signal).catch(
        failAs(`Could not combine local recording (${id}).`),
      );
      await downloadProvidedData(media, recording.name);
    },
    async delete(id: string): Promise<void> {
      if (isUploadActive(id)) await stopUpload(id);
      await storedRecordings.remove(id);
    },
    persistRecordingInServerById: (id: string) => upload(id, () => find(id)),
    decryptAndPersistRecordingInServer: (recording: RecordingMetadata) =>
      upload(recording.id, () => counted(recording)),
    stopUpload,
  };
}
