// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { fakeHttp, lateAnswer, settle } from '../fakes.ts';
import type { Host } from '../host/host.ts';
import { createStorage } from '../storage/storage.ts';
import { createFileService } from './fileService.ts';

const RULES = { maxFileSize: 200 };
/**
 * Method, space and path, as `fakeHttp` puts them together for its lookup.
 */
const CONFIG = 'GET /api/files/config';

/**
 * Builds the service over fakes and hands out what they record. With the default empty `host`
 * there is neither `files` nor `shareFile`, so the service takes the device for a browser.
 */
function setUp(host: Partial<Host> = {}, androidApp = false) {
  // The same object goes to the service and to the test, so a test can watch `inIntent` change.
  const appState = { offline: false, registered: true, inIntent: false, asleep: false, lowPowerMode: false };
  const appEvents = events<any>();
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } });
  const { http, requests, answers } = fakeHttp(storage, { [CONFIG]: RULES });
  const user = { isLoggedIn: true };
  const sent: unknown[] = [];
  const errors: unknown[] = [];
  // The texts of the toasts in the order they were shown, the notice of a running download among
  // them.
  const said: string[] = [];
  let shakeHands = () => {};
  const fileService = createFileService({
    http,
    app: { onEvent: appEvents.on, state: appState },
    host,
    storage,
    platform: { androidApp },
    texts: { t: (key, { name } = {}) => `${key} ${name}` },
    toast: {
      show({ text }) {
        said.push(text);
        return () => {};
      },
    },
    auth: { isLoggedInAsync: async () => user.isLoggedIn },
    rcMessenger: {
      onReady(hook) {
        shakeHands = hook;
        return () => {};
      },
      send: (...message: unknown[]) => void sent.push(message),
    },
    logger: { error: (error) => errors.push(error) },
  });
  return {
    fileService,
    storage,
    appState,
    appEvents,
    requests,
    answers,
    user,
    sent,
    said,
    errors,
    shakeHands: () => shakeHands(),
  };
}

test('each handshake of a signed-in user brings the kept rules; a new line asks for them again', async () => {
  const { appEvents, requests, user, sent, shakeHands } = setUp();
  user.isLoggedIn = false;
  appEvents.send('connect');
  shakeHands();
  await settle();
  // `tellWidgets` gives up at the sign-in check, before it asks for rules.
  expect([requests, sent]).toEqual([[], []]);

  user.isLoggedIn = true;
  shakeHands();
  await settle();
  shakeHands();
  await settle();
  const message = ['settings:file-config', { fileConfig: RULES }];
  // Each handshake sends its own message, though the second takes its rules from `fileConfig`.
  expect(sent).toEqual([message, message]);
  expect(requests).toHaveLength(1);
  appEvents.send('connect');
  await settle();
  expect(requests).toHaveLength(2);
});

test('whoever asks meanwhile shares the request; a failed one leaves the known rules', async () => {
  const { fileService, answers, requests, errors, appEvents } = setUp();
  const { answer, arrive } = lateAnswer();
  answers[CONFIG] = () => answer;
  const asked = Promise.all([fileService.getFileConfig(), fileService.getFileConfig(true)]);
  arrive(RULES);
  // Both callers get their rules from the one answer, even the one that asked with `again`.
  expect(await asked).toEqual([RULES, RULES]);
  expect(requests).toHaveLength(1);

  answers[CONFIG] = 500;
  appEvents.send('reconnect');
  await settle();
  // The status itself is wrapped, so the test looks for the service's own words at the start of
  // the text.
  expect(String(errors[0])).toContain('File-Service: Could not get file config. ');
  expect(await fileService.getFileConfig()).toEqual(RULES);
});

test.each([
  ['the iOS app', false, false, ['write temporary/plan 12-30.pdf', 'share temporary/plan 12-30.pdf true']],
  ['the Android app', true, false, ['write downloads/plan 12-30.pdf']],
  [
    'the Android app, to share it,',
    true,
    true,
    ['write cache/plan 12-30.pdf', 'share cache/plan 12-30.pdf true'],
  ],
])(
  '%s saves a file under its own name, as far as phones take it, inside the folder',
  async (_, isAndroid, share, expected) => {
    // Writes, shares and removals in one list, so that their order is checked as well.
    const steps: string[] = [];
    const host: Partial<Host> = {
      files: {
        folders: { cache: '', temporary: '', downloads: '' },
        read: async () => new Blob(),
        async write(folder, name) {
          steps.push(`write ${folder}/${name}`);
          return `${folder}/${name}`;
        },
        remove: async (address) => void steps.push(`remove ${address}`),
      },
      // Notes `inIntent` at the moment of sharing, when it must be true. `appState` is declared
      // further down, which works because this runs no earlier than the download.
      shareFile: async (address) => void steps.push(`share ${address} ${appState.inIntent}`),
    };
    const { fileService, answers, appState, said } = setUp(host, isAndroid);
    // The name tries to leave its folder and holds a colon. The path before the last slash goes
    // and the colon becomes a dash, which leaves `plan 12-30.pdf`.
    answers['GET /api/files/info/f'] = { filename: '../plan 12:30.pdf' };
    answers['GET /api/files/get/f'] = new Blob(['%PDF']);
    // Without a name, the service has to ask for the file's info first.
    await fileService.download('f', undefined, share);
    // Once the download is over, `inIntent` must be false again.
    expect([steps, appState.inIntent]).toEqual([expected, false]);
    // An Android phone that merely stores the file opens nothing for the user to see, so a toast
    // has to name it.
    const isSilent = isAndroid && !share;
    // The first text is the notice `general.label.downloading`, which every case shows; what
    // follows it is compared.
    expect(said.slice(1)).toEqual(isSilent ? ['general.label.savedWork plan 12-30.pdf'] : []);

    // The info is still answered, so it is the content that gets refused and the download that has
    // to clean up its state.
    answers['GET /api/files/get/f'] = 403;
    await expect(fileService.download('f')).rejects.toThrow('Could not download file from server.');
    expect(fileService.isDownloading.get()).toBe(false);
  },
);

test('what an Android phone has shared stays for the other app until something else is shared', async () => {
  const stored = new Set<string>();
  const host: Partial<Host> = {
    files: {
      folders: { cache: '', temporary: '', downloads: '' },
      read: async () => new Blob(),
      async write(_, name) {
        stored.add(name);
        // The bare name serves as the address, so `remove` deletes the very entry that `write`
        // added.
        return name;
      },
      remove: async (address) => void stored.delete(address),
    },
    shareFile: async () => {},
  };
  const { fileService, answers } = setUp(host, true);
  answers['GET /api/files/get/f'] = new Blob(['%PDF']);
  for (const name of ['plan.pdf', 'photo.jpg']) {
    await fileService.download('f', name, true);
    // After the first round `plan.pdf` is still there for the app that received it. After the
    // second just `photo.jpg` is left, so the older file went no sooner than the next share.
    expect([...stored]).toEqual([name]);
  }
});

test('an address is downloaded with the token on our server only, and a failure ends the download', async () => {
  const { fileService, storage } = setUp();
  storage.data.credentials.hostname = 'https://ours.example';
  storage.data.token = 'secret';
  // Each fetch fails with 500, so nothing is saved, while the mock keeps the headers that each
  // request went out with.
  const fetched = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => new Response('', { status: 500 }));
  // Restores the real `fetch` even when an expectation fails halfway.
  onTestFinished(() => fetched.mockRestore());

  // The empty name is turned down before any fetch, so this call adds nothing to the tokens below.
  await expect(fileService.downloadURL('https://ours.example/a', '')).rejects.toThrow(
    'File-Service: Missing parameters. URL: https://ours.example/a, Name: ',
  );
  // The second address merely begins with our server's name, so comparing the start of the text
  // would not do. The third has our server as its `origin` by the URL standard, and still must not
  // get the token.
  for (const url of [
    'https://ours.example/a',
    'https://ours.example.evil.example/a',
    'blob:https://ours.example/1',
  ]) {
    await expect(fileService.downloadURL(url, 'a.pdf')).rejects.toThrow(
      'Could not download file from server.',
    );
    expect(fileService.isDownloading.get()).toBe(false);
  }
  const tokens = fetched.mock.calls.map(([, request]) => new Headers(request?.headers).get('Authorization'));
  // In the order of the addresses above: the token goes out with the first alone.
  expect(tokens).toEqual(['Bearer secret', null, null]);
});
