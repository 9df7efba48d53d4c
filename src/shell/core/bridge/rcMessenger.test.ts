// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';

import { TO_WIDGETS } from '../../../protocol/bridge.ts';
import { events } from '../../../shared/events.ts';
import { state } from '../../../shared/state.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import { fakeFrame, fakeSocket } from '../fakes.ts';
import { createStorage } from '../storage/storage.ts';
import { createRcMessenger } from './rcMessenger.ts';

/**
 * Builds a real messenger on fakes. `serviceInformation` is the very object that the messenger
 * reads, so a test can fill in the number later; an empty one holds the hand-over back.
 */
function setUp(serviceId = '123456789') {
  const broadcasts = events<BroadcastMessages>();
  const appEvents = events<any>();
  const serviceInformation = { serviceId, servicePassword: 'abcde' };
  const user = state({});
  let token: string | null = null;
  const messenger = createRcMessenger({
    socket: fakeSocket().socket,
    storage: createStorage({ notifications: { pushToken: '', pushType: '' } }),
    auth: {
      getCurrentUser: () => ({}),
      getServiceToken: () => '',
      getToken: () => token,
      isLoggedIn: () => false,
      user,
    },
    connection: { serviceInformation },
    app: { getLanguage: () => 'en', onEvent: appEvents.on },
    broadcasts,
    host: {},
    keptWork: { names: () => [], find: () => undefined, keep() {}, drop() {} },
    bookmarks: { find: () => undefined, keep() {} },
    logger: { error: () => {} },
  });
  // The token has to change before the user does: the messenger watches the user and reads the
  // token at that moment.
  const renew = (renewed: string) => {
    token = renewed;
    user.set({});
  };
  return { messenger, broadcasts, appEvents, serviceInformation, renew };
}

beforeEach(() => localStorage.clear());

test('a frame gets the messages of the page before the hand-over', () => {
  const { messenger } = setUp();
  messenger.onReady(() => messenger.send('token', { token: null, serviceToken: '' }));
  const { frame, heard } = fakeFrame();
  expect(messenger.register(frame)).toBe(true);
  // `register` sends the greeting, the frame's answer runs the ready hooks, and only then come the
  // data and the language.
  expect(heard).toEqual([
    'communication:ready',
    'token',
    'communication:data',
    'communication:updatelanguage',
  ]);
});

test('a page that is no widgets app is told apart', () => {
  expect(setUp().messenger.register(fakeFrame({ isWidgetsApp: false }).frame)).toBe(false);
});

test('a frame opened before the service number is known gets the hand-over once, with it', () => {
  const { messenger, broadcasts, appEvents, serviceInformation } = setUp('');
  const { frame, heard } = fakeFrame();
  // The handshake takes place, but without a service number the hand-over is only marked as due.
  messenger.register(frame);
  expect(heard).not.toContain('communication:data');

  serviceInformation.serviceId = '123456789';
  const information = { serviceID: '123456789', servicePassword: 'abcde', serviceToken: '' };
  broadcasts.send('connection:refreshedServiceInformation', information);
  // The first broadcast has cleared the mark, so this one passes on the service information
  // without a second hand-over.
  broadcasts.send('connection:refreshedServiceInformation', information);
  appEvents.send('register');
  expect(heard.filter((name) => name === 'communication:data')).toHaveLength(1);
});

test('an open frame goes on with a renewed token', () => {
  const { messenger, renew } = setUp();
  const { element, frame } = fakeFrame();
  messenger.register(frame);
  const heard = vi.fn<(message: unknown) => void>();
  // Added after the handshake, so that only later messages are recorded.
  element.contentDocument.defaultView.addEventListener(TO_WIDGETS, (event) =>
    heard((event as CustomEvent).detail),
  );
  // An empty token is not passed on, so the frame keeps the one it has.
  renew('');
  renew('new');
  expect(heard.mock.calls).toEqual([[{ eventName: 'communication:data', content: { token: 'new' } }]]);
});

test('only the pages that are open answer, each once', () => {
  const { messenger } = setUp();
  const [closed, open] = [vi.fn(), vi.fn()];
  const forget = messenger.onReady(() => messenger.on('conference:join-call', closed));
  messenger.register(fakeFrame().frame);
  // Removes the hook together with the handler it registered at the first handshake; later
  // handshakes don't bring it back.
  forget();
  messenger.onReady(() => messenger.on('conference:join-call', open));
  messenger.register(fakeFrame().frame);
  const { frame, say } = fakeFrame();
  messenger.register(frame);
  // It goes on to the next page.
  expect(messenger.register(frame)).toBe(true);
  // The second hook has run at three handshakes by now. Each one first drops the handlers that
  // hooks own, so a single handler is left to answer.
  say('conference:join-call', { callID: '1' });
  expect(closed).not.toHaveBeenCalled();
  expect(open).toHaveBeenCalledExactlyOnceWith({ callID: '1' });
});

test('under a dialog with a frame the page keeps the call, and both hear what holds for all', () => {
  const { messenger } = setUp();
  const [page, dialog] = [fakeFrame(), fakeFrame()];
  // A hook's messages go to the frame being greeted alone. The page hears this one at its own
  // handshake, and not again when the dialog's frame is registered.
  messenger.onReady(() => messenger.send('conference-information', { callID: 'call' }));
  messenger.register(page.frame);
  page.heard.length = 0;
  messenger.register(dialog.frame, { isInDialog: true });
  // `splice(0)` reads the messages of the handshake and empties the list at once, so that the last
  // check sees only what follows.
  expect(dialog.heard.splice(0)).toContain('conference-information');

  // This message and the next match `FOR_THE_PAGE`, so the dialog's frame is passed over;
  // `register` doesn't match and reaches both.
  messenger.send('conference:hang-up', {});
  messenger.send('settings:media-constraints', {});
  messenger.send('register');
  // Frames that have left the document are dropped at the next send, so `resume` reaches the page
  // alone.
  dialog.element.isConnected = false;
  messenger.send('resume');
  expect(page.heard).toEqual(['conference:hang-up', 'settings:media-constraints', 'register', 'resume']);
  expect(dialog.heard).toEqual(['register']);
});
