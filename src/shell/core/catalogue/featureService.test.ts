// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { UserRecord } from '../../../protocol/user.ts';
import { events } from '../../../shared/events.ts';
import { state } from '../../../shared/state.ts';
import { testShell } from '../../testing.tsx';
import type { BroadcastMessages } from '../broadcasts.ts';
import { fakeAddressBar, fakeHttp, fakeSocket, lateAnswer, settle } from '../fakes.ts';
import { detectPlatform } from '../platform.ts';
import { createRouter } from '../router/router.ts';
import { createStorage } from '../storage/storage.ts';
import { createFeatures } from './featureService.ts';

/**
 * The names are also the paths, and their case counts: login and conference are written small,
 * unlike the ids of most features here.
 */
const pages = [
  'DASHBOARD',
  'login',
  'GET_SERVICE',
  'PROVIDE_SERVICE',
  'TRAINING',
  'conference',
  'JOIN',
  'ERROR',
  'ADMIN',
];
/**
 * The team is part of the request, so the list for this person is the answer to "GET
 * /api/features/enabled/a".
 */
const expert: Partial<UserRecord> = { role: 'expert', team: 'a' };

type Load = (route: { name: string }) => Promise<unknown>;

/**
 * Builds a feature service on a real router, real storage and real event channels, with a fake
 * server, socket and user. A second call in the same test acts as a reload or a new start: the
 * objects are new, but what the first client stored in the browser is still there.
 */
function setUp(answers: Record<string, unknown> = {}, load?: Load) {
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } });
  const { http, requests } = fakeHttp(storage, { 'GET /api/features/enabled/': {}, ...answers });
  const { socket, receive } = fakeSocket();
  const router = createRouter({
    routes: pages.map((name) => ({ name, path: `/${name}` })),
    address: fakeAddressBar('/GET_SERVICE'),
    fallback: { name: 'DASHBOARD', params: {} },
    load,
  });
  const appEvents = events<any>();
  const broadcasts = events<BroadcastMessages>();
  // A test sets `is` to change the user at once. `becomes` is what the server would say, and takes
  // effect only when the service calls auth.reload.
  const user = { is: {} as Partial<UserRecord>, becomes: {} as Partial<UserRecord> };
  // Each opened dialog leaves its close function here, in order, and stays open until a test calls
  // it.
  const shown: { close(result?: unknown): void }[] = [];
  const error = vi.fn();
  const toast = vi.fn();
  const setLanguage = vi.fn();
  const send = vi.fn();
  const feature = createFeatures({
    app: { onEvent: appEvents.on, setLanguage },
    bookmarks: { forget() {} },
    auth: {
      getCurrentUser: () => user.is,
      getRole: () => user.is.role,
      getToken: () => storage.data.token,
      hasAdminPrivileges: () => user.is.role === 'admin' || user.is.hasAdminPrivileges === true,
      isAdmin: () => user.is.role === 'admin',
      // Signed in means having a role, whatever the token is. A token without a role is therefore
      // the state in which the last sign-in is still being checked.
      isLoggedIn: () => user.is.role !== undefined,
      reload: async () => void (user.is = user.becomes),
    },
    broadcasts,
    callControl: { getCallID: () => '', getRole: () => 'sender' },
    dialogs: { show: () => new Promise((close) => shown.push({ close: close as () => void })) },
    featureDialogs: { ACCOUNT_SETTINGS: () => null, PERIPHERAL_SETTINGS: () => null },
    host: {},
    http,
    logger: { dev: () => {}, error },
    platform: detectPlatform({ userAgent: '', system: '', touchPoints: 0, isDesktopHost: false }),
    rcDialog: { show: () => Promise.resolve() },
    rcMessenger: { onReady: () => () => {}, send },
    router,
    socket,
    storage,
    toast: { show: toast, current: state(null) },
  });
  const page = () => router.current.get()?.name;
  // Ends the start in the order the service needs: first the features of every client, then the
  // team's list, then the flag, then start(). A page that was asked for earlier is judged with
  // both lists present.
  const finishStart = async () => {
    await feature.prepareEnabled();
    await feature.get({ force: true });
    storage.states.appReady = true;
    feature.start();
    await settle();
  };
  return {
    feature,
    storage,
    requests,
    receive,
    router,
    appEvents,
    broadcasts,
    user,
    shown,
    error,
    toast,
    setLanguage,
    send,
    page,
    finishStart,
  };
}

// Tests hand state from one client to the next through the storage, so leftovers of an earlier
// test would open a wrong page or list.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

test('the first page waits for the start, and opens then', async () => {
  const { router, page, finishStart } = setUp();
  router.start();
  await settle();
  expect(page()).toBeUndefined();
  await finishStart();
  expect(page()).toBe('GET_SERVICE');
});

test('nobody is asked to sign in while the server has not said that their last sign-in has ended', async () => {
  const { feature, storage } = setUp();
  await feature.prepareEnabled();
  // The user has no role in either case, so only the token makes the difference: "last" closes
  // LOGIN and an empty one opens it.
  const isOffered = (token: string) => {
    storage.data.token = token;
    return feature.getFeature('LOGIN').isAccessable();
  };
  expect([isOffered('last'), isOffered('')]).toEqual([false, true]);
});

test('whoever is moved to another team has its features at once', async () => {
  const team = (id: string) => ({ [id]: { isEnabled: true } });
  const { feature, storage, receive, user, finishStart } = setUp({
    'GET /api/features/enabled/a': team('CHAT'),
    'GET /api/features/enabled/b': team('TRAINING'),
  });
  storage.data.token = 'token';
  user.is = expert;
  await finishStart();
  expect(feature.getFeature('CHAT').isAccessable()).toBe(true);
  // The service learns of team b only by reloading the user. The question for "b token" differs
  // from the one for "a token", so it is asked anew, and its answer replaces the optional list as
  // a whole: CHAT goes when TRAINING comes.
  user.becomes = { ...expert, team: 'b' };
  receive('account:updated', undefined);
  await settle();
  expect(['CHAT', 'TRAINING'].map((id) => feature.getFeature(id).isAccessable())).toEqual([false, true]);
});

// Both ways have to end in a reload of the user: a message over the socket, and the resume event
// for a phone that may have missed it.
test.each([
  ['at once', (client: ReturnType<typeof setUp>) => client.receive('account:updated', undefined)],
  ['on a phone that slept', (client: ReturnType<typeof setUp>) => client.appEvents.send('resume')],
])('another role and language hold %s, in an embedded screen too', async (_, hear) => {
  const client = setUp();
  const { send, setLanguage, user, finishStart } = client;
  user.is = { ...expert, language: 'en' };
  await finishStart();
  user.becomes = { role: 'technician', team: 'a', language: 'de' };
  hear(client);
  await settle();
  // Exactly once, so the language isn't set again by a second path that hears of the same change.
  expect(setLanguage).toHaveBeenCalledExactlyOnceWith({ code: 'de' });
  expect(send).toHaveBeenCalledWith('communication:updateuser', { user: user.becomes });
});

test('a phone that wakes takes its features for news only when they have changed', async () => {
  const { appEvents, broadcasts, receive, requests, user, finishStart } = setUp({
    'GET /api/features/enabled/a': {},
  });
  // The same object twice, so the reload on waking finds nothing new about the person.
  user.is = user.becomes = expert;
  await finishStart();
  const hear = vi.fn();
  broadcasts.on('features:updated', hear);
  appEvents.send('resume');
  await settle();
  // One request from the start and one from waking. Without this check the silence below could
  // also mean that nobody asked.
  expect(requests).toHaveLength(2);
  expect(hear).not.toHaveBeenCalled();
  // The pushed list has CHAT where the last one was empty, so its text differs from the one told
  // before and the news goes out.
  receive('features:updated', { team: 'a', features: { CHAT: { isEnabled: true } } });
  expect(hear).toHaveBeenCalledOnce();
});

// The limit lies between the two ages: 179 seconds still leads back to JOIN, while 181 seconds
// leaves the page of the address, GET_SERVICE.
test('whoever left a page to sign in elsewhere comes back to it, for three minutes', async () => {
  for (const [age, expected] of [
    [179_000, 'JOIN'],
    [181_000, 'GET_SERVICE'],
  ] as const) {
    const { storage, router, page, finishStart } = setUp();
    storage.data.loggedViaSSO = Date.now();
    storage.data.previousFeature = { feature: 'JOIN', params: {}, url: null, time: Date.now() - age };
    router.start();
    await finishStart();
    expect(page()).toBe(expected);
    // Both notes are gone in either case, so a page that was too old can't come back at a later
    // start.
    expect([storage.data.previousFeature, storage.data.loggedViaSSO]).toEqual([undefined, undefined]);
  }
});

test('a call that is accepted during the start opens, also for whoever has just signed in elsewhere', async () => {
  const { storage, router, page, finishStart } = setUp();
  storage.data.loggedViaSSO = Date.now();
  storage.data.previousFeature = { feature: 'JOIN', params: {}, url: null, time: Date.now() };
  router.start();
  await settle();
  // Not awaited, since the move must still be under way when the start ends. It has to win over
  // both the page of the address and the remembered JOIN.
  void router.go('conference');
  await finishStart();
  expect(page()).toBe('conference');
});

test('in the apps a call whose page is on its way keeps it when the start ends', async () => {
  const code = lateAnswer();
  // Only the code of the call page is held back, so the move is still open while finishStart runs
  // to its end.
  const load: Load = async ({ name }) => (name === 'conference' ? code.answer : undefined);
  const { router, appEvents, page, finishStart } = setUp({}, load);
  const isOpen = router.go('conference');
  appEvents.send('ready');
  await finishStart();
  code.arrive(undefined);
  expect([await isOpen, page()]).toEqual([true, 'conference']);
  // Looks once more after everything has settled, in case the end of the start sends a late move
  // that replaces the call.
  await settle();
  expect(page()).toBe('conference');
});

test('a page that refuses itself at the start gives way to the start page', async () => {
  const { router, page, finishStart } = setUp();
  // Returning false refuses a move without naming another page. The address asks for GET_SERVICE,
  // so the router's fallback has to step in.
  router.before(({ name }) => name !== 'GET_SERVICE');
  router.start();
  await finishStart();
  expect(page()).toBe('DASHBOARD');
});

// The last column counts the messages. Somebody who is signed in and comes to the login page gets
// none, as there is nothing to explain.
test.each([
  ['TRAINING', 'technician', 1],
  ['TRAINING', 'guest', 1],
  ['login', 'technician', 0],
])(
  'who came by the address of a closed page hears why it does not open: %s, %s',
  async (name, role, messages) => {
    const { user, router, page, finishStart, toast } = setUp();
    if (role === 'technician') user.is = { role };
    void router.go(name);
    await finishStart();
    expect(page()).toBe('DASHBOARD');
    await router.go(name);
    // Counted over both tries, the one during the start and the one after it: together they may
    // give one message, not two.
    expect(toast).toHaveBeenCalledTimes(messages);
  },
);

test('a closed page leads to the start page, a status page is open to all', async () => {
  const { router, page, finishStart, error } = setUp();
  // Can be awaited before the start is over, because a status page doesn't wait for the lists.
  await router.go('ERROR');
  expect(page()).toBe('ERROR');
  await finishStart();
  await router.go('TRAINING');
  expect(page()).toBe('DASHBOARD');
  expect(error).toHaveBeenCalledWith('Feature-Service: Module TRAINING does not exist or is not enabled.');
});

test('a team has what the server enables; offline, what it had', async () => {
  const team = { TRAINING: { isEnabled: true }, SCHEDULING: { isEnabled: false } };
  const online = setUp({ 'GET /api/features/enabled/a': team });
  online.user.is = expert;
  await online.finishStart();
  // Written small on purpose: the lookup turns ids into capitals.
  expect(online.feature.getFeature('training').isAccessable()).toBe(true);
  // Only the ids that are switched on are stored, so SCHEDULING is missing and counts as off in
  // the offline run below.
  expect(online.storage.data.features).toEqual(['TRAINING']);

  // The second client finds the list of the first in the storage. The 503 makes the service fall
  // back on it, which gives TRAINING without any answer from the server.
  const offline = setUp({ 'GET /api/features/enabled/a': 503 });
  offline.user.is = expert;
  await offline.finishStart();
  // isEnabled is handed to map by itself, so it must work without its object.
  expect(['TRAINING', 'SCHEDULING'].map(offline.feature.isEnabled)).toEqual([true, false]);
});

// Without a team an empty answer is read as a list with nothing in it: no error is logged and an
// empty list is stored. For somebody with a team the same answer would count as a failure.
test.each([null, ''])('a server without a list for guests has answered, too (%j)', async (answer) => {
  const { finishStart, error, storage } = setUp({ 'GET /api/features/enabled/': answer });
  await finishStart();
  expect([error.mock.calls, storage.data.features]).toEqual([[], []]);
});

test('a wanted page that the stored list does not name waits for the server', async () => {
  const late = lateAnswer();
  // The first try fails, which lets the start go on with an empty stored list. The second hangs
  // until the test lets it arrive.
  const team = vi.fn().mockReturnValueOnce(500).mockReturnValue(late.answer);
  const { router, user, page, finishStart } = setUp({ 'GET /api/features/enabled/a': team });
  user.is = expert;
  void router.go('TRAINING');
  await finishStart();
  // The list is only the stored one, so the missing TRAINING isn't yet a refusal. Sending the user
  // to the start page here would lose the page they asked for.
  expect(page()).toBeUndefined();
  late.arrive({ TRAINING: { isEnabled: true } });
  // The second try comes after a pause, so settle() isn't enough and the check is repeated for up
  // to four seconds.
  await vi.waitFor(() => expect(page()).toBe('TRAINING'), 4000);
});

test('the stored list stays while the sign-in is being checked', async () => {
  const { storage, appEvents } = setUp();
  // A token but no role: asking now would fetch the list of a guest, and storing that would
  // replace TRAINING with nothing.
  Object.assign(storage.data, { token: 'mine', features: ['TRAINING'] });
  appEvents.send('reconnect');
  await settle();
  expect(storage.data.features).toEqual(['TRAINING']);
});

test('the page that an ended sign-in kept somebody from opens after the next one', async () => {
  const { feature, router, user, page, finishStart } = setUp();
  void router.go('JOIN', { joinID: 'call/invite' });
  await settle();
  // Stands for the move to the sign-in page that follows an ended sign-in. It overtakes JOIN
  // before that has opened, and JOIN has to be remembered all the same.
  void router.go('login');
  await finishStart();
  expect(page()).toBe('login');
  user.is = expert;
  feature.previous();
  await settle();
  // The parameters have to come back as well, including the slash in the joinID.
  expect(router.current.get()).toEqual({ name: 'JOIN', params: { joinID: 'call/invite' } });
});

test('the page of a link that a guest was turned away from opens after their sign-in, unless they went elsewhere', async () => {
  const signInAfter = async (...pages: string[]) => {
    const { feature, router, user, page, finishStart } = setUp();
    user.is = {};
    void router.go('PROVIDE_SERVICE', { serviceId: '123456789', password: 'abc' });
    await finishStart();
    expect(page()).toBe('DASHBOARD');
    // With no pages in between, the refused link is still the one to return to. A visit to
    // GET_SERVICE makes that page the one to return to.
    for (const name of [...pages, 'login']) await router.go(name);
    user.is = expert;
    feature.previous();
    await settle();
    return router.current.get();
  };
  const params = { serviceId: '123456789', password: 'abc' };
  expect(await signInAfter()).toEqual({ name: 'PROVIDE_SERVICE', params });
  expect(await signInAfter('GET_SERVICE')).toMatchObject({ name: 'GET_SERVICE' });
});

test.each([
  ['opens after a reload of the sign-in page', 0, 'PROVIDE_SERVICE'],
  ['is forgotten after a while', 180_000, 'DASHBOARD'],
])('such a link %s, and never for the next person', async (_, pause, expected) => {
  // This client only leaves the link behind in the storage. The clients made below take it from
  // there.
  const link = setUp();
  void link.router.go('PROVIDE_SERVICE', { serviceId: '123456789', password: 'abc' });
  await link.finishStart();
  // Only Date is faked, as real timers have to go on for the waiting in settle(). A pause of
  // 180,000 ms reaches the limit of three minutes.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + pause });
  // Registered right away, so the real clock also comes back when a check below fails.
  onTestFinished(() => void vi.useRealTimers());

  const signInAfterReload = async () => {
    const { feature, router, user, page, finishStart } = setUp();
    void router.go('login');
    await finishStart();
    user.is = expert;
    feature.previous();
    await settle();
    return page();
  };
  expect(await signInAfterReload()).toBe(expected);
  // The first sign-in has used up the link, so the second finds nothing and gets the start page,
  // also when the link was still fresh.
  expect(await signInAfterReload()).toBe('DASHBOARD');
});

test.each([
  ['a browser', false],
  ['an app, whose first page opens before the start is over', true],
])(
  'in %s a guest reads that such a link asks for a sign-in; who then may not open it reads that, too',
  async (_, isApp) => {
    const { feature, router, toast, user, page, appEvents, finishStart } = setUp();
    void router.go('TRAINING');
    if (isApp) appEvents.send('ready');
    await settle();
    await finishStart();
    // The last message is read, whichever came before it, and the same text has to appear whether
    // the refusal came early or at the end of the start.
    expect(toast.mock.lastCall?.[0].text).toBe('general.label.signInFirst');
    await router.go('login');
    user.is = expert;
    feature.previous();
    await settle();
    // The same page is closed for another reason now: the expert is signed in, but no list names
    // TRAINING. The advice to sign in would be of no use to them.
    expect(toast.mock.lastCall?.[0].text).toBe('training.editor.snackbar.pdfdownloaderror');
    expect(page()).toBe('DASHBOARD');
  },
);

test('in the apps the link also waits when its page sends the guest away before the start is over', async () => {
  const { feature, router, user, appEvents, finishStart } = setUp();
  const link = { name: 'PROVIDE_SERVICE', params: { serviceId: '123456789', password: 'abc' } };
  void router.go(link.name, link.params);
  appEvents.send('ready');
  await settle();
  expect(router.current.get()).toEqual(link);
  // Plays the page itself, which finds no user and leaves for the start page. This move must not
  // make the service forget the link.
  void router.go('DASHBOARD');
  appEvents.send('ready');
  await settle();
  await finishStart();
  await router.go('login');
  user.is = expert;
  feature.previous();
  await settle();
  // The link was open for a moment, so it was never refused by the service, and still comes back
  // whole after the sign-in.
  expect(router.current.get()).toEqual(link);
});

test('that page also opens after a single sign-on, which starts the client anew', async () => {
  const ended = setUp();
  void ended.router.go('JOIN', { joinID: 'call/invite' });
  await settle();
  void ended.router.go('login');
  await ended.finishStart();

  // Nothing but the browser's storage connects this client with the one above. Its address says
  // GET_SERVICE, so JOIN can only come from there.
  const { storage, router, finishStart } = setUp();
  storage.data.loggedViaSSO = Date.now();
  router.start();
  await finishStart();
  expect(router.current.get()).toEqual({ name: 'JOIN', params: { joinID: 'call/invite' } });
});

test('in the apps the first page opens at once, and is judged when the start is over', async () => {
  const { router, appEvents, user, page, finishStart } = setUp();
  // Lets everybody pass who is no administrator, and sends an administrator from any page but
  // ADMIN to ADMIN. An object as the result redirects the move.
  router.before(({ name }) => user.is.role !== 'admin' || name === 'ADMIN' || { name: 'ADMIN', params: {} });
  router.start();
  await settle();
  appEvents.send('ready');
  await settle();
  expect(page()).toBe('GET_SERVICE');
  // The role arrives after the page has opened, so only a second judgement at the end of the start
  // can bring the guard's redirect about.
  user.is = { role: 'admin' };
  await finishStart();
  expect(page()).toBe('ADMIN');
});

test('in the apps the page of administrators waits until it is known who is here', async () => {
  const { router, appEvents, user, storage, page, finishStart } = setUp({
    'GET /api/features/enabled/a': {},
  });
  // Judged too early, while the role is unknown, this guard would send an administrator to the
  // login page.
  router.before(
    ({ name }) => name !== 'ADMIN' || user.is.role !== undefined || { name: 'login', params: {} },
  );
  storage.data.token = 'mine';
  void router.go('ADMIN');
  await settle();
  appEvents.send('ready');
  await settle();
  // The ready event opens other pages at once, but ADMIN has to stay pending here, since the token
  // says that a user may still turn up.
  expect(page()).toBeUndefined();
  user.is = { ...expert, hasAdminPrivileges: true };
  await finishStart();
  expect(page()).toBe('ADMIN');
});

test("a team's features never come alone, for the apps show a page before the start is over", async () => {
  const { feature, user, appEvents } = setUp({
    'GET /api/features/enabled/a': { TRAINING: { isEnabled: true } },
  });
  user.is = expert;
  // No finishStart and no prepareEnabled before this, so the list of the team is the first to
  // arrive. The service then has to fill in the features of every client, or GET_SERVICE would be
  // missing.
  appEvents.send('reconnect');
  await settle();
  expect(['TRAINING', 'GET_SERVICE'].map(feature.isEnabled)).toEqual([true, true]);
});

test('a late answer for the former user changes nothing', async () => {
  const late = lateAnswer();
  const { feature, user, storage } = setUp({ 'GET /api/features/enabled/a': late.answer });
  user.is = expert;
  storage.data.token = 'mine';
  // Not awaited, as its answer is held back until another user has asked. The second question has
  // a different asker and aborts this one.
  const former = feature.get({ force: true });
  user.is = {};
  storage.data.token = '';
  await feature.get({ force: true });
  late.arrive({ TRAINING: { isEnabled: true } });
  // Also shows that an aborted question still resolves, so that whoever waits for it doesn't hang.
  await former;
  expect(feature.isEnabled('TRAINING')).toBe(false);
});

test('back leads from page to page, past the dialogs between them', async () => {
  const { feature, router, broadcasts, shown, page, finishStart } = setUp();
  const result = vi.fn();
  broadcasts.on('PERIPHERAL_SETTINGS:DIALOG:SUCCESS', result);
  await finishStart();
  await router.go('DASHBOARD');
  await router.go('GET_SERVICE');
  expect(feature.open('PERIPHERAL_SETTINGS')).toBe(true);
  expect(feature.isActive('peripheral_settings')).toBe(true);
  shown[0]?.close('chosen');
  await settle();
  expect(result).toHaveBeenCalledWith('chosen');
  // With the dialog closed, the current feature is the page beneath it again.
  expect(feature.getCurrent().feature).toBe('GET_SERVICE');

  // Neither the login page nor a call is a place to go back to. In both rounds the way back skips
  // them, and the dialog too, and ends at GET_SERVICE.
  for (const left of ['login', 'conference']) {
    await router.go(left);
    await router.go('login');
    feature.open('PERIPHERAL_SETTINGS');
    // The last one, because the dialogs of earlier rounds are still in the list although they are
    // closed.
    shown.at(-1)?.close();
    await settle();
    feature.previous();
    await settle();
    expect(page()).toBe('GET_SERVICE');
  }
});

test('in a call a phone can still be turned after a dialog has closed', async () => {
  const lock = vi.fn(async () => {});
  const host = { orientation: { lock, unlock() {} } };
  const { shell, goTo } = await testShell({ page: 'conference', features: ['CONNECTION_SETTINGS'], host });
  // Leaves the call page and comes back, so that it is entered by a real move before the dialog
  // opens.
  await goTo('DASHBOARD');
  await goTo('conference');
  // Drops the calls made on entering the page. A call counted after this one could only come from
  // closing the dialog.
  lock.mockClear();
  shell.feature.open('CONNECTION_SETTINGS');
  shell.dialogs.cancelAll();
  await settle();
  expect(lock).not.toHaveBeenCalled();
  expect(shell.feature.isActive('CONFERENCE')).toBe(true);
});

test('a page that was left to sign in waits for its person: only that of a guest for anybody', async () => {
  const { feature, router, broadcasts, user, page, finishStart } = setUp();
  // Goes through a whole change of person: signed out, on the login page, signed in as `_id`,
  // announced, and then back. The announcement comes before previous(), which has to know who is
  // asking.
  const signInAs = async (_id: string) => {
    user.is = {};
    await router.go('login');
    user.is = { ...expert, _id };
    broadcasts.send('AUTH:USER_LOGGED_IN');
    feature.previous();
    await settle();
  };
  await finishStart();
  // Makes erik known before he opens JOIN, so that the page is remembered as his.
  await signInAs('erik');
  await router.go('JOIN', { joinID: 'call/invite' });
  await signInAs('erik');
  expect(page()).toBe('JOIN');
  // JOIN was last left by erik, so tara gets the start page and not his invitation.
  await signInAs('tara');
  expect(page()).toBe('DASHBOARD');
  // Now JOIN is opened by a guest, who has no id, and so it is open to whoever signs in next.
  user.is = {};
  await router.go('JOIN', { joinID: 'call/invite' });
  await signInAs('erik');
  expect(page()).toBe('JOIN');
});

test('a right that has no page of its own is accessible, opens the start page, and is written out without its id', async () => {
  const { shell } = await testShell({
    user: expert,
    page: 'GET_SERVICE',
    answers: { 'GET /api/features/enabled/a': { TRAINING_CARE: { isEnabled: true } } },
  });
  // Writing it out goes through the feature's toJSON, which drops the id and the functions.
  // Reading it back gives what an embedded app would get.
  const written = JSON.parse(JSON.stringify(shell.feature.getFeature('TRAINING_CARE')));
  expect(written).toMatchObject({ name: 'Training care', isEnabled: true, state: { isEnabled: true } });
  expect(written).not.toHaveProperty('id');
  // True although there is no page of that name: its state is enabled, so the move is made, and
  // the router ends at the start page.
  expect(shell.feature.open('TRAINING_CARE')).toBe(true);
  await settle();
  expect(shell.router.current.get()?.name).toBe('DASHBOARD');
});

test('the whiteboard opens by its name in a call only, as a board for everybody', async () => {
  const { shell, goTo } = await testShell({ page: 'conference' });
  const start = vi.fn();
  shell.broadcasts.on('callControl:START:whiteboard:empty', start);
  shell.feature.open('WHITEBOARD');
  await goTo('DASHBOARD');
  shell.feature.open('WHITEBOARD');
  // Opened twice but started once: the try on the start page, outside a call, has to do nothing.
  expect(start).toHaveBeenCalledOnce();
});
