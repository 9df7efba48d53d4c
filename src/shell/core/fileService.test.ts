// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import { events } from '../../shared/events.ts';
import { fakeHttp, lateAnswer, settle } from './fakes.ts';
import { createFileService } from './fileService.ts';
import { createStorage } from './storage.ts';

const RULES = { maxFileSize: 200 };
/**
 * The key by which `fakeHttp` finds its answer. It looks there afresh at each request, so a test
 * can change the server's mind through `answers[CONFIG]`.
 */
const CONFIG = 'GET /api/files/config';

function setUp() {
  const appEvents = events<any>();
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } });
  const { http, requests, answers } = fakeHttp(storage, { [CONFIG]: RULES });
  const user = { isLoggedIn: true };
  const sent: unknown[] = [];
  const errors: unknown[] = [];
  // Replaced by the service's own hook as soon as it calls `onReady`.
  let shakeHands = () => {};
  const fileService = createFileService({
    http,
    app: { onEvent: appEvents.on },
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
  return { fileService, appEvents, requests, answers, user, sent, errors, shakeHands: () => shakeHands() };
}

test('each handshake of a signed-in user brings the kept rules; a new line asks for them again', async () => {
  const { appEvents, requests, user, sent, shakeHands } = setUp();
  // Signed out, neither a new line nor a handshake may lead to a request or a message.
  user.isLoggedIn = false;
  appEvents.send('connect');
  shakeHands();
  await settle();
  expect([requests, sent]).toEqual([[], []]);

  user.isLoggedIn = true;
  shakeHands();
  await settle();
  // The second handshake finds the rules kept: two messages in all, but one request.
  shakeHands();
  await settle();
  const message = ['settings:file-config', { fileConfig: RULES }];
  expect(sent).toEqual([message, message]);
  expect(requests).toHaveLength(1);
  // A new line passes over the kept rules, which makes the second request.
  appEvents.send('connect');
  await settle();
  expect(requests).toHaveLength(2);
});

test('whoever asks meanwhile shares the request; a failed one leaves the known rules', async () => {
  const { fileService, answers, requests, errors, appEvents } = setUp();
  const { answer, arrive } = lateAnswer();
  answers[CONFIG] = () => answer;
  // The second call wants fresh rules, yet joins the request that the first has just started.
  const asked = Promise.all([fileService.getFileConfig(), fileService.getFileConfig(true)]);
  arrive(RULES);
  expect(await asked).toEqual([RULES, RULES]);
  expect(requests).toHaveLength(1);

  // A number makes `fakeHttp` refuse with that status. The refusal skips `fileConfig.set`, so the
  // rules from before are still there to be returned.
  answers[CONFIG] = 500;
  appEvents.send('reconnect');
  await settle();
  expect(String(errors[0])).toContain('File-Service: Could not get file config. ');
  expect(await fileService.getFileConfig()).toEqual(RULES);
});
