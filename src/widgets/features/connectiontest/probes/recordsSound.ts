/*
 * Lets a person hear whether speaker and microphone work: a given sound is played, the microphone
 * is recorded, and the recording is played on the same player. The steps run strictly in turn, and
 * a failure in one rejects the whole.
 */
import { stopTracks } from '../../../../media/streams.ts';
import { pause } from '../../../../shared/pause.ts';
import type { HostDevices } from './devices.ts';
import { abortable } from './verdict.ts';

/**
 * In ms, the length of the recording.
 */
const LENGTH = 3000;

async function play(player: HTMLAudioElement, address: string, signal: AbortSignal): Promise<void> {
  player.src = address;
  signal.addEventListener('abort', () => player.pause());
  const ended = new Promise((resolve, reject) => {
    player.addEventListener('ended', resolve);
    player.addEventListener('error', () => reject(new Error('The sound cannot be played.')));
  });
  await Promise.all([player.play(), ended]);
}

async function record(devices: HostDevices, signal: AbortSignal): Promise<Blob> {
  const microphone = await devices!.getUserMedia({ audio: true, video: false });
  try {
    // The person may agree only after the signal has ended; throwing inside the `try` still stops
    // the microphone.
    signal.throwIfAborted();
    const recorder = new MediaRecorder(microphone);
    const pieces: Blob[] = [];
    recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data));
    const stopped = new Promise((resolve, reject) => {
      recorder.addEventListener('stop', resolve);
      recorder.addEventListener('error', reject);
    });
    recorder.start();
    await abortable(pause(LENGTH), signal);
    recorder.stop();
    // `stop()` delivers the last data before the `stop` event, so the pieces are complete only
    // now.
    await abortable(stopped, signal);
    return new Blob(pieces, { type: recorder.mimeType });
  } finally {
    stopTracks(microphone);
  }
}

/** Plays a sound, then what the microphone recorded after it. */
export async function recordsSound(
  devices: HostDevices,
  player: HTMLAudioElement,
  sound: string,
  signal: AbortSignal,
): Promise<true> {
  await play(player, sound, signal);
  const address = URL.createObjectURL(await record(devices, signal));
  try {
    // A paused player fires no `ended`, so without `abortable` an abort would leave this waiting
    // and the address unreleased.
    await abortable(play(player, address, signal), signal);
  } finally {
    URL.revokeObjectURL(address);
  }
  return true;
}
