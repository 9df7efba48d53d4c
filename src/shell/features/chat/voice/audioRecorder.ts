import { withDuration } from '../../../../shared/webmDuration.ts';
import { fileOf } from '../../../core/files/fileOf.ts';
import type { Shell } from '../../../core/shell.ts';
import { openNativeSound } from './nativeSound.ts';

type Needs = Pick<Shell, 'app' | 'auth' | 'callControl' | 'host' | 'logger' | 'platform'>;

/** A recording that runs. Either way of ending it gives the microphone back. */
interface Take {
  ending: string;
  finish(): Promise<Blob>;
  discard(): void;
}

/** Older Safari knows the last one only. */
const TYPES = [
  'audio/webm;codecs=opus',
  'audio/webm',
  'audio/ogg;codecs=opus',
  'audio/ogg',
  'audio/mp4',
] as const;

const NATIVE_FILE = 'voice.m4a';
const RUNNING = 2;

const recordedType = () => TYPES.find((type) => MediaRecorder.isTypeSupported(type));

const canRecord = () =>
  navigator.mediaDevices?.getUserMedia !== undefined &&
  'MediaRecorder' in globalThis &&
  recordedType() !== undefined;

async function recordInPage(): Promise<Take> {
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { echoCancellation: { exact: true } },
    video: false,
  });
  const release = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  try {
    const mimeType = recordedType();
    if (!mimeType) throw new Error('no supported mime type found');
    const options = { mimeType, audioBitsPerSecond: 64_000, ignoreMutedMedia: true };
    const recorder = new MediaRecorder(stream, options);
    const pieces: Blob[] = [];
    recorder.addEventListener('dataavailable', ({ data }) => data.size > 0 && pieces.push(data));
    // It also stops by itself, when the microphone is pulled out.
    const stopped = new Promise<number>((resolve) =>
      recorder.addEventListener('stop', () => resolve(Date.now())),
    );
    await new Promise((resolve, reject) => {
      recorder.addEventListener('start', resolve);
      recorder.addEventListener('error', reject);
      recorder.start();
    });
    const since = Date.now();

    const discard = () => {
      if (recorder.state !== 'inactive') recorder.stop();
      release();
    };
    return {
      ending: mimeType === 'audio/mp4' ? 'm4a' : 'webm',
      discard,
      async finish() {
        discard();
        const duration = (await stopped) - since;
        if (pieces.length === 0) throw new Error('Nothing was recorded.');
        const recording = new Blob(pieces, { type: mimeType });
        return mimeType.includes('webm') ? withDuration(recording, duration) : recording;
      },
    };
  } catch (error) {
    release();
    throw error;
  }
}

async function recordInHost(needs: Needs): Promise<Take> {
  const { host, logger } = needs;
  const { files, openSound } = host;
  if (!files || !openSound) throw new Error('UNSUPPORTED');
  let started!: { resolve(): void; reject(error: unknown): void };
  const running = new Promise<void>((resolve, reject) => (started = { resolve, reject }));
  const sound = openNativeSound(needs, openSound, NATIVE_FILE, {
    onDone() {},
    onError: started.reject,
    onStatus: (status) => status === RUNNING && started.resolve(),
  });
  sound.startRecord();
  await running.catch((error: unknown) => {
    sound.release();
    throw error;
  });

  const discard = () => {
    sound.stopRecord();
    sound.release();
  };
  return {
    ending: 'm4a',
    discard,
    async finish() {
      discard();
      const content = await files.read(files.folders.temporary + NATIVE_FILE).catch((error: unknown) => {
        logger.error('fileReadError', error);
        throw error;
      });
      return content.type ? content : new Blob([content], { type: 'audio/mp4' });
    },
  };
}

/** Records a voice message: with the host's recorder in the iOS app, with the page's everywhere else. */
export function createAudioRecorder(needs: Needs) {
  const { auth, host, logger, platform } = needs;
  let take: Promise<Take> | undefined;

  const isSupported = () => (platform.iOSApp ? host.openSound !== undefined : canRecord());

  async function begin() {
    if (!isSupported()) throw new Error('NotSupportedError');
    const begun = await (platform.iOSApp ? recordInHost(needs) : recordInPage());
    logger.dev('Audio-Recorder: Started recording.');
    return begun;
  }

  /** Waits for a start that is under way: the person may still be answering the browser's question. */
  async function end() {
    const ending = take;
    take = undefined;
    const ended = await ending?.catch(() => undefined);
    if (ended) logger.dev('Audio-Recorder: Stopped recording.');
    return ended;
  }

  return {
    isSupported,
    async record() {
      const starting = (take ??= begin());
      await starting.catch((error: unknown) => {
        if (take === starting) take = undefined;
        throw error;
      });
    },
    /** Stops the recording. Resolves without a file when nothing was recording. */
    async stop(): Promise<File | undefined> {
      const ended = await end();
      if (!ended) return undefined;
      const content = await ended.finish();
      const name = `voice-recording-${Date.now()}-${auth.getCurrentUser()._id}.${ended.ending}`;
      return fileOf(content, name);
    },
    cancel: async () => (await end())?.discard(),
  };
}
