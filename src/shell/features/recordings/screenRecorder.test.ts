// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { recordWindow } from '../../../media/recordings/windowRecorder.ts';
import { testShell } from '../../testing.tsx';
import { createScreenRecorder } from './screenRecorder.ts';

vi.mock('../../../media/recordings/windowRecorder.ts');
vi.mock('../../../media/recordings/recordingsFolder.ts', () => ({ makeFolder: async () => {} }));

async function onDesktop() {
  const made = await testShell({ platform: { desktopApp: true }, page: 'conference' });
  return { ...made, recorder: made.shell.service(createScreenRecorder)! };
}

test('a recording is named after the call in which it is saved, and its folder is offered', async () => {
  const { enterCall, recorder, shell } = await onDesktop();
  let name = '';
  vi.mocked(recordWindow).mockImplementation(async ({ fileName, signal }) => {
    await new Promise((resolve) => signal.addEventListener('abort', resolve));
    name = fileName();
  });
  shell.app.setTitle('Renamed since');
  const recording = recorder.record();
  await vi.waitFor(() => expect(vi.mocked(recordWindow).mock.lastCall?.[0].title).toBe('Renamed since'));
  expect([recorder.isRecording(), recorder.isRecordable()]).toEqual([true, false]);
  await enterCall('call-7');
  recorder.cancelRecord();
  await recording;
  expect(name).toMatch(/^[\d-]{10}T\d\d\.\d\d\.\d\d\.\d{3}Z-recorded_session-call-7\.webm$/);
  expect([recorder.isRecording(), shell.dialogs.isOpen()]).toEqual([false, true]);
});

test('a recording that cannot begin leaves no flag behind', async () => {
  const { recorder, shell } = await onDesktop();
  vi.mocked(recordWindow).mockRejectedValue(new Error('No window'));
  await recorder.record();
  expect([recorder.isRecordable(), shell.dialogs.isOpen()]).toEqual([true, false]);
});
