import { pause } from '../shared/pause.ts';
import { refusalOf } from './refusals.ts';

/** A phone's camera that was just closed is busy for so long, in ms. */
const REST = 500;

/**
 * Asks a busy camera once more: the call, a preview and a test hand it to each other. `ensureWanted` throws when nobody
 * waits for the camera any more: an iPhone would take it away from the screen that uses it by then.
 */
export async function openPatiently(
  capture: MediaDevices['getUserMedia'],
  constraints: MediaStreamConstraints,
  ensureWanted: () => void,
): Promise<MediaStream> {
  try {
    return await capture(constraints);
  } catch (error) {
    if (!constraints.video || refusalOf(error) !== 'NotReadableError') throw error;
    await pause(REST);
    ensureWanted();
    return capture(constraints);
  }
}
