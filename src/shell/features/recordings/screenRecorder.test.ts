// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

import { openFolder, saveInFolder } from '../../../media/recordings/recordingsFolder.ts';
import { recordWindow } from '../../../media/recordings/windowRecorder.ts';
import { fakeFrame } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import { createScreenRecorder } from './screenRecorder.ts';

vi.mock('../../../media/recordings/windowRecorder.ts');
vi.mock('../../../media/recordings/recordingsFolder.ts', () => ({
  makeFolder: async () => {},
  openFolder: vi.fn(async () => ''),
  saveInFolder: vi.fn(async () => {}),
}));
beforeEach(() => void vi.clearAllMocks());

async function onDesktop() {
  const made = await testShell({ platform: { desktopApp: true }, page: 'conference' });
  return { ...made, recorder: made.shell.service(createScreenRecorder)! };
}

test('a recording is named after the call in which it is saved, and its folder is offered', async () => {
  const { enterCall, recorder, shell } = await onDesktop();
  vi.mocked(recordWindow).mockImplementation(async ({ signal }) => {
    await new Promise((resolve) => signal.addEventListener('abort', resolve));
    return new Blob();
  });
  shell.app.setTitle('Renamed since');
  const recording = recorder.record();
  await vi.waitFor(() => expect(vi.mocked(recordWindow).mock.lastCall?.[0].title).toBe('Renamed since'));
  expect([recorder.isRecording(), recorder.isRecordable()]).toEqual([true, false]);
  await enterCall('call-7');
  recorder.cancelRecord();
  await recording;
  expect(vi.mocked(saveInFolder).mock.lastCall?.[0]).toMatch(
    /^[\d-]{10}T\d\d\.\d\d\.\d\d\.\d{3}Z-recorded_session-call-7\.webm$/,
  );
  expect([recorder.isRecording(), shell.dialogs.isOpen()]).toEqual([false, true]);
});

test('a recording that cannot begin leaves no flag behind', async () => {
  const { recorder, shell } = await onDesktop();
  vi.mocked(recordWindow).mockRejectedValue(new Error('No window'));
  await recorder.record();
  expect([recorder.isRecordable(), shell.dialogs.isOpen()]).toEqual([true, false]);
});

async function endWithCall(media?: Blob) {
  const { enterCall, shell } = await onDesktop();
  const { frame, say } = fakeFrame();
  shell.rcMessenger.register(frame);
  await enterCall('c1');
  const tell = vi.fn(() => false);
  say('recording:ended', { name: 'call.webm', media, failure: 'Nothing was saved.', tell });
  await vi.waitFor(() => expect(tell).toHaveBeenCalled());
  const question = () =>
    shell.dialogs.open.get().at(-1)?.content.props as { locals: { text: string }; close(): void } | undefined;
  return { enterCall, question, shell, tell };
}

test('where a recording is that ended with its call is told after the call, and again after the next', async () => {
  const { enterCall, question, shell } = await endWithCall(new Blob(['media']));
  expect(question()).toBeUndefined();
  shell.callControl.hangUp();
  await vi.waitFor(() => expect(question()?.locals.text).toBe('dialog.screenRecorder.wasSaved.textContent'));
  await enterCall('c2');
  expect(question()).toBeUndefined();
  shell.callControl.hangUp();
  await vi.waitFor(() => expect(question()).toBeDefined());
  question()!.close();
  await vi.waitFor(() => expect(openFolder).toHaveBeenCalledOnce());
});

test.each([
  ['could not be written', new Blob(['media'])],
  ['broke down', undefined],
])('a recording that %s as its call ended is told as lost', async (_, media) => {
  vi.mocked(saveInFolder).mockRejectedValueOnce(new Error('No space.'));
  const { question, shell, tell } = await endWithCall(media);
  expect(tell).toHaveBeenCalledWith(false);
  shell.callControl.hangUp();
  await vi.waitFor(() => expect(question()?.locals).toMatchObject({ text: 'Nothing was saved.' }));
});
