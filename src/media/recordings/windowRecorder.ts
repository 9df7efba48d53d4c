/*
 * Finds a desktop window by its exact title, opens it as a picture without sound and hands that to
 * `recordSlices`, which adds the voices and stops the tracks. Failures on the way are logged and
 * thrown on. Once a slice with content has been passed on, a later breakdown is only logged and
 * the promise still resolves.
 */
import { captureSources } from '../desktopHost.ts';
import { recordSlices, type Job } from './slicedRecorder.ts';

interface WindowJob extends Omit<Job, 'picture'> {
  /** The title of the window to record. */
  title: string;
  logger: Record<'info' | 'error', (...parts: unknown[]) => void>;
}

/** Records the desktop program's own window until `signal` ends. */
export async function recordWindow({ title, logger, onSlice, ...job }: WindowJob): Promise<void> {
  // Throws whenever it runs, so `sources` and `picture` hold real results below.
  const failAs = (text: string) => (error: unknown) => {
    logger.error(text, error);
    throw error;
  };

  const sources = await captureSources(250).catch(failAs('RECORDER: SOURCES ERROR'));
  const chromeMediaSourceId = sources.find(({ name }) => name === title)?.id;
  if (!chromeMediaSourceId) return failAs('RECORDER: ACCESS REJECTED')(new Error(`No window "${title}".`));
  logger.info('RECORDER: WINDOW ID: ', chromeMediaSourceId);

  const limits = { maxWidth: screen.width, maxHeight: screen.height };
  const video: MediaTrackConstraints & { mandatory: object } = {
    mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId, ...limits },
  };
  const picture = await navigator.mediaDevices
    .getUserMedia({ audio: false, video })
    .catch(failAs('RECORDER: getUserMedia() FAILED.'));

  logger.info('RECORDER: START RECORDING');
  let isEmpty = true;
  const take = (slice: Blob) => {
    // An empty slice must not clear `isEmpty`, or a recording without content would count as a
    // success.
    if (slice.size === 0) return;
    isEmpty = false;
    onSlice(slice);
  };
  await recordSlices({ ...job, picture, onSlice: take }).catch((error: unknown) => {
    // What was recorded before a breakdown is still worth its file.
    if (!isEmpty) logger.error(error);
    else failAs('RECORDER: EXCEPTION WHILE CREATING MEDIARECORDER: ')(error);
  });
  logger.info('RECORDER: STOPPED RECORDING');
  // Also reached by a normal stop before any content came.
  if (isEmpty) throw new Error('Nothing was recorded.');
}
