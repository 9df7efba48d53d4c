// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { recordWindow } from '../../../../media/recordings/windowRecorder.ts';
import type { ToShell } from '../../../../protocol/contract.ts';
import { showPart } from '../controls/testing.tsx';
import { createNotices } from '../notices/notices.ts';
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

test.each([
  ['that the disk takes no more of', true, 'RECORDING_BROKE_OFF'],
  ['that the person stops', false, undefined],
])('a recording %s is offered, and told to be cut short only then', async (_, isFull, notice) => {
  const { shell, widgets } = await showPart(null);
  const { record, recordingDialogOpen, saveRecord } = widgets.service(createRecordingController);
  vi.mocked(recordWindow).mockImplementation(async ({ onSlice, signal }) => {
    const stopped = new Promise<void>((resolve) => signal.addEventListener('abort', () => resolve()));
    onSlice(new Blob(['one']));
    await stopped;
  });
  record();
  const said = async <Name extends keyof ToShell>(name: Name) =>
    (await vi.waitUntil(() => shell.heard.find(({ eventName }) => eventName === name)))
      .content as ToShell[Name];
  const { stop } = await said('recording:slice');
  if (isFull) stop();
  else void saveRecord();
  const { tell } = await said('recording:ended');
  expect(tell(true)).toBe(true);
  expect([recordingDialogOpen.get(), widgets.service(createNotices).shownLast()]).toEqual([true, notice]);
});
