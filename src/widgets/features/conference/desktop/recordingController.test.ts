// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { recordWindow } from '../../../../media/recordings/windowRecorder.ts';
import { showPart } from '../controls/testing.tsx';
import { createRecordingController } from './recordingController.ts';

vi.mock('../../../../media/recordings/windowRecorder.ts');

test.each(['stops', 'fails', 'goes with its page'])(
  'the shell gets each slice at once, and one last word when the recording %s',
  async (end) => {
    const { shell, widgets } = await showPart(null);
    const { record, saveRecord } = widgets.service(createRecordingController);
    const told = () =>
      shell.heard.map(({ eventName }) => eventName).filter((name) => name.startsWith('recording:'));
    const breakDown = vi.fn<(error: Error) => void>();
    vi.mocked(recordWindow).mockImplementation(async ({ onSlice, signal }) => {
      onSlice(new Blob(['one']));
      await new Promise<void>((resolve, reject) => {
        breakDown.mockImplementation(reject);
        signal.addEventListener('abort', () => resolve());
      });
    });
    record();
    await vi.waitFor(() => expect(told()).toEqual(['recording:slice']));
    if (end === 'fails') breakDown(new Error('No window'));
    if (end === 'goes with its page') widgets.frame.dispatchEvent(new Event('pagehide'));
    await saveRecord();
    expect(told()).toEqual(['recording:slice', 'recording:ended']);
  },
);
