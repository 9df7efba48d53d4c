import { stopTracks } from '../../../../media/streams.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { recordingOptions } from './recordingOptions.ts';

/**
 * The browser's picker for a screen to record. Some open it only while a press is being handled, and the recording
 * begins later, when the server has answered.
 */
export function createScreenPicker({ widgetsStore }: Pick<Widgets, 'widgetsStore'>) {
  let picked: Promise<MediaStream> | undefined;

  function pick() {
    drop();
    const { frameRate } = recordingOptions(widgetsStore.getState().settings.recording, 'screen');
    picked = navigator.mediaDevices.getDisplayMedia({
      audio: false,
      video: { displaySurface: 'browser', frameRate },
    });
    // The failure is reported to the code that takes the stream.
    picked.catch(() => {});
    return picked;
  }

  /** Stops the screen that was picked and won't be recorded. */
  function drop() {
    picked?.then(stopTracks, () => {});
    picked = undefined;
  }

  function take() {
    const screen = picked ?? pick();
    picked = undefined;
    return screen;
  }

  return { pick, take, drop };
}
