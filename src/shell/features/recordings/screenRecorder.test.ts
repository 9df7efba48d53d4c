// @vitest-environment happy-dom
import * as fs from 'node:fs';
import { tmpdir } from 'node:os';
import * as path from 'node:path';

import { expect, onTestFinished, test, vi } from 'vitest';

import { recordWindow } from '../../../media/recordings/windowRecorder.ts';
import { fakeFrame, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import { createScreenRecorder } from './screenRecorder.ts';

vi.mock('../../../media/recordings/windowRecorder.ts');

async function onDesktop() {
  const home = fs.mkdtempSync(path.join(tmpdir(), 'home-'));
  onTestFinished(() => fs.rmSync(home, { recursive: true, force: true }));
  const folder = path.join(home, 'recorded_sessions');
  const openPath = vi.fn(async () => '');
  const modules = { fs, path, os: { homedir: () => home }, electron: { shell: { openPath } } };
  vi.stubGlobal('nodeRequire', (name: keyof typeof modules) => modules[name]);
  const made = await testShell({
    platform: { desktopApp: true },
    page: 'conference',
    user: { role: 'expert' },
  });
  const recorder = made.shell.service(createScreenRecorder)!;
  await vi.waitFor(() => expect(fs.existsSync(folder)).toBe(true));
  /** Names and contents. */
  const files = () =>
    fs.readdirSync(folder).map((name) => [name, fs.readFileSync(path.join(folder, name), 'utf8')]);
  return { ...made, files, folder, openPath, recorder };
}

test('a recording is named after the call in which it is saved, and its folder is offered', async () => {
  const { enterCall, files, recorder, shell } = await onDesktop();
  vi.mocked(recordWindow).mockImplementation(async ({ onSlice, signal }) => {
    onSlice(new Blob(['one, ']));
    await new Promise((resolve) => signal.addEventListener('abort', resolve));
    onSlice(new Blob(['two']));
  });
  shell.app.setTitle('Renamed since');
  const recording = recorder.record();
  await vi.waitFor(() => expect(vi.mocked(recordWindow).mock.lastCall?.[0].title).toBe('Renamed since'));
  expect([recorder.isRecording(), recorder.isRecordable()]).toEqual([true, false]);
  await enterCall('call-7');
  recorder.cancelRecord();
  await recording;
  expect(files()).toEqual([
    [expect.stringMatching(/^[\d-]{10}T\d\d\.\d\d\.\d\d\.\d{3}Z-recorded_session-call-7\.webm$/), 'one, two'],
  ]);
  expect([recorder.isRecording(), shell.dialogs.isOpen()]).toEqual([false, true]);
});

test('a recording that cannot begin leaves no flag behind', async () => {
  const { recorder, shell } = await onDesktop();
  vi.mocked(recordWindow).mockRejectedValue(new Error('No window'));
  await recorder.record();
  expect([recorder.isRecordable(), shell.dialogs.isOpen()]).toEqual([true, false]);
});

/** Records in a call, with the conference screen that records it. */
async function recordInCall() {
  const made = await onDesktop();
  const { frame, say } = fakeFrame();
  made.shell.rcMessenger.register(frame);
  await made.enterCall('c1');
  const stop = vi.fn();
  const tell = vi.fn(() => false);
  const question = () =>
    made.shell.dialogs.open.get().at(-1)?.content.props as
      | { locals: { text: string }; close(): void }
      | undefined;
  return {
    ...made,
    question,
    stop,
    tell,
    add: (content: string) => say('recording:slice', { name: 'call.webm', slice: new Blob([content]), stop }),
    async end() {
      tell.mockClear();
      say('recording:ended', { failure: 'Nothing was saved.', tell });
      await vi.waitFor(() => expect(tell).toHaveBeenCalled());
    },
  };
}

test('a recording is in its file while it still runs, and the next of the same name gets its own', async () => {
  const { add, end, files } = await recordInCall();
  add('one, ');
  add('two');
  await vi.waitFor(() => expect(files()).toEqual([['call.webm', 'one, two']]));
  add(', three');
  await end();
  add('next');
  await end();
  expect(files()).toEqual([
    ['call-2.webm', 'next'],
    ['call.webm', 'one, two, three'],
  ]);
});

test('whoever hangs up while they record is offered the folder', async () => {
  const { add, end, openPath, question, shell } = await recordInCall();
  add('media');
  shell.callControl.hangUp();
  await end();
  await vi.waitFor(() => expect(question()?.locals.text).toBe('dialog.screenRecorder.wasSaved.textContent'));
  question()!.close();
  await vi.waitFor(() => expect(openPath).toHaveBeenCalledOnce());
});

test('nobody is asked while the next call rings', async () => {
  const { add, end, question, receive, shell } = await recordInCall();
  add('media');
  shell.callControl.hangUp();
  receive('callControl:CALLINVITE', { from: { id: 'kim', name: 'Kim' } });
  await end();
  await settle();
  expect(question()).toBeUndefined();
  shell.callControl.declineCall();
  await vi.waitFor(() => expect(question()).toBeDefined());
});

test('after a sign-in that is lost in its call nobody is asked about the recording', async () => {
  const { add, end, files, question, shell } = await recordInCall();
  add('media');
  vi.spyOn(shell.auth, 'isLoggedIn').mockReturnValue(false);
  shell.callControl.hangUp();
  await end();
  await settle();
  expect([files(), question()]).toEqual([[['call.webm', 'media']], undefined]);
});

test.each([
  ['could not be written', true],
  ['broke down', false],
])('a recording that %s is told as lost, and does not go on in vain', async (_, isFull) => {
  const { add, end, files, said, stop, tell } = await recordInCall();
  if (isFull) {
    const { open } = fs.promises;
    vi.spyOn(fs.promises, 'open').mockImplementation(async (...file) =>
      Object.assign(await open(...file), { writeFile: () => Promise.reject(new Error('No space.')) }),
    );
    add('media');
    await vi.waitFor(() => expect(stop).toHaveBeenCalled());
  }
  await end();
  expect(tell).toHaveBeenCalledWith(false);
  expect(files()).toEqual([]);
  expect(said).toHaveBeenCalledWith({ text: 'Nothing was saved.', type: 'error' });
});
