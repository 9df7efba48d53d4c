import type { Voices } from '../../protocol/recordings.ts';
import { stopTracks } from '../streams.ts';
import { createAudioMix } from './audioMix.ts';

export interface Job {
  /** Its tracks end with the recording, also when that cannot begin. */
  picture: MediaStream;
  voices: Voices;
  options: MediaRecorderOptions;
  /** In milliseconds. */
  sliceLength: number;
  /** Stops the recording. */
  signal: AbortSignal;
  onStart?(): void;
  onSlice(slice: Blob): void;
}

/** Records a picture with the call's sound, until it is stopped or the picture ends. Settles after the last slice. */
export async function recordSlices({ picture, voices, options, sliceLength, signal, onStart, onSlice }: Job) {
  const mix = createAudioMix();
  const updateAudio = () => mix.setSources(voices.get());
  const forget = voices.watch(updateAudio);
  try {
    signal.throwIfAborted();
    updateAudio();
    const tracks = [...picture.getVideoTracks(), ...mix.stream.getAudioTracks()];
    const recorder = new MediaRecorder(new MediaStream(tracks), options);
    const stop = () => recorder.state !== 'inactive' && recorder.stop();
    let failure: unknown;
    signal.addEventListener('abort', stop);
    for (const track of tracks) track.addEventListener('ended', stop);
    recorder.addEventListener('start', () => onStart?.());
    recorder.addEventListener('dataavailable', ({ data }) => onSlice(data));
    recorder.addEventListener('error', (event) => (failure = event.error ?? event.type));
    recorder.start(sliceLength);
    await new Promise((resolve) => recorder.addEventListener('stop', resolve));
    if (failure) throw new Error(`Record-Service: Media Recorder failed. ${String(failure)}`);
  } finally {
    forget();
    mix.close();
    stopTracks(picture);
  }
}
