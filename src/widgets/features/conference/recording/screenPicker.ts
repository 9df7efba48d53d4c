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
    // A refusal is told to whoever takes it.
    picked.catch(() => {});
    return picked;
  }

  /** Nobody records it any more. */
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
