/*
 * Records a call's stage or a picked screen, together with the voices, as encrypted slices in the
 * device's database. The order matters: first the key, then the picture, then a writer whose
 * record has a fresh id. The recorder hands its slices to that writer, and a failed write stops
 * the recorder through a second abort controller. Errors during the recording are only logged;
 * what the database holds at the end decides between success and failure.
 */
import { encryptData } from '../../../../media/recordings/backgroundCipher.ts';
import { encryptString } from '../../../../media/recordings/cipher.ts';
import { recordingsDatabase, storedRecordings } from '../../../../media/recordings/database.ts';
import { createRecordingWriter } from '../../../../media/recordings/recordingWriter.ts';
import { recordSlices } from '../../../../media/recordings/slicedRecorder.ts';
import type { RecordingType } from '../../../../protocol/conference.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { Logger } from '../../../app/logger.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { captureStage } from './recordCanvas.ts';
import { createRecordingCrypto } from './recordingCrypto.ts';
import { RECORDING_CHUNK_LENGTH, recordingName, recordingOptions } from './recordingOptions.ts';
import { createScreenPicker } from './screenPicker.ts';
import { voicesOf } from './voicesOf.ts';

async function captureScreen(
  screen: Promise<MediaStream>,
  frameRate: number,
  logger: Logger,
): Promise<MediaStream> {
  const stream = await screen.catch((cause: unknown) => {
    throw new Error(`Record-Service: Could not get display sources. ${String(cause)}`, { cause });
  });
  for (const track of stream.getTracks()) {
    // A screen that refuses the exact rate is still recorded, at whatever rate it delivers.
    track.applyConstraints({ frameRate: { exact: frameRate } }).catch(() => {});
    track.addEventListener('ended', () =>
      logger.info('Record-Service: User stopped recording via "Stop Recording" option of browser.'),
    );
  }
  return stream;
}

/**
 * Records into the device's database until `signal` or the picture ends, or something breaks. Resolves after the last
 * write, and fails when nothing is kept.
 */
export async function recordCall(
  { createLogger, service, widgetsStore }: Pick<Widgets, 'createLogger' | 'service' | 'widgetsStore'>,
  type: RecordingType,
  signal: AbortSignal,
): Promise<void> {
  const logger = createLogger('Record-Service');
  // Without this a browser that is short of space may delete recordings.
  navigator.storage.persist().catch(logger.error);
  const { callID, encryptionEnabled } = conferenceSlice.of(widgetsStore.getState()).call;
  const { options, frameRate } = recordingOptions(widgetsStore.getState().settings.recording, type);
  // A throw inside the executor rejects the promise. That covers a signal which was aborted before
  // the call and so fires no event any more.
  const hungUp = new Promise<never>((_, reject) => {
    signal.throwIfAborted();
    signal.addEventListener('abort', () => reject(signal.reason));
  });
  // The key comes from a server and may take long, so a hang-up wins the race and rejects with the
  // signal's reason.
  const { userId, key } = await Promise.race([
    hungUp,
    service(createRecordingCrypto).validateEncryptionKey(),
  ]);
  const encryptionTest = await encryptString(userId, key);
  // The race is over by now, so an abort during the encryption has to be looked for here, before a
  // picture is taken.
  signal.throwIfAborted();
  const picture =
    type === 'screen'
      ? await captureScreen(service(createScreenPicker).take(), frameRate, logger)
      : captureStage(frameRate);

  const id = uuid();
  const created = new Date();
  // The caller owns `signal`, so a failed write needs a controller of its own to stop the
  // recorder.
  const broken = new AbortController();
  const writer = createRecordingWriter(
    {
      id,
      name: recordingName(created, options.mimeType),
      ownerId: userId,
      callId: callID,
      created,
      isEncrypted: Boolean(encryptionEnabled),
      encryptionTest,
      chunkLength: 0,
      recordingLength: 0,
      size: 0,
    },
    {
      database: recordingsDatabase,
      encrypt: (slice) => encryptData(slice, key),
      onFailure: () => broken.abort(),
    },
  );
  await recordingsDatabase.whileWriting(id, async () => {
    await recordSlices({
      picture,
      voices: voicesOf(service(createConference).mediaStreams),
      options,
      sliceLength: RECORDING_CHUNK_LENGTH,
      signal: AbortSignal.any([signal, broken.signal]),
      onStart: () => createLogger('Conference-Recording').info('Started.'),
      onSlice: writer.write,
    }).catch(logger.error);
    await writer.finish().catch(logger.error);
    // The two steps above swallow their errors, so this lookup decides: a recording cut short by a
    // failure still resolves if its record is stored.
    if (!(await storedRecordings.get(id))) throw new Error('Record-Service: Nothing was recorded.');
  });
}
