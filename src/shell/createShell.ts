import { events } from '../shared/events.ts';
import { createLine } from '../shared/line.ts';
import { openRefusedFiles } from '../shared/requests/refusedFiles.ts';
import { services } from '../shared/services.ts';
import { createRcDialog } from './components/embedding/rcDialog.ts';
import { createApp } from './core/app.ts';
import { createAuth } from './core/auth/auth.ts';
import { createSessionCheck } from './core/auth/sessionCheck.ts';
import { createSignInShells, followSignIn } from './core/auth/signInShell.ts';
import { createSingleSignOn, isSignOnAwaited } from './core/auth/singleSignOn.ts';
import { createRcMessenger, type RcMessenger } from './core/bridge/rcMessenger.ts';
import type { BroadcastMessages } from './core/broadcasts.ts';
import { createCallControl } from './core/call/callControl.ts';
import { createSessionControl } from './core/call/sessionControl.ts';
import { createFeatures } from './core/catalogue/featureService.ts';
import { createPages } from './core/catalogue/pages.ts';
import { mayEnter } from './core/catalogue/routes.ts';
import { createConnection } from './core/connection.ts';
import { createDetectDevices } from './core/devices/detectDevices.ts';
import { createDeviceSettings } from './core/devices/deviceSettings.ts';
import { createFacingMode } from './core/devices/facingMode.ts';
import { createSessionConfigurator } from './core/devices/sessionConfigurator.ts';
import { createSound, namedSounds } from './core/devices/sound.ts';
import { createQOSProvider } from './core/devices/speedTest.ts';
import { createFileService } from './core/files/fileService.ts';
import type { Host } from './core/host/host.ts';
import { createIntent } from './core/links/intent.ts';
import { createLinkService } from './core/links/linkService.ts';
import { createDialogs } from './core/overlays/dialogs.ts';
import { createLoader } from './core/overlays/loader.ts';
import { createPanels } from './core/overlays/panels.ts';
import { ask } from './core/overlays/question.ts';
import { createToast } from './core/overlays/toast.ts';
import { makeWayForPages } from './core/overlays/wayForPages.ts';
import type { Platform } from './core/platform.ts';
import type { Plugins } from './core/plugin.ts';
import { createLogger } from './core/reports/logger.ts';
import { createReport } from './core/reports/report.ts';
import { createAddressBar } from './core/router/addressBar.ts';
import { answerBack, catchBackWhenNeeded } from './core/router/back.ts';
import { createRouter, parseUrl, type Router } from './core/router/router.ts';
import { freeConnections } from './core/server/deadConnections.ts';
import { createHttp } from './core/server/http.ts';
import { createSocket } from './core/server/socket.ts';
import type { Shell } from './core/shell.ts';
import type { PageRecords } from './core/start/pageRecords.ts';
import type { AccessToken } from './core/start/pageStart.ts';
import { createBookmarks } from './core/storage/bookmarks.ts';
import { createKeptWork } from './core/storage/keptWork.ts';
import { createStorage } from './core/storage/storage.ts';
import { createTexts } from './core/texts/texts.ts';
import { codeWithLine } from './core/update/codeWithLine.ts';
import { createLateCode } from './core/update/lateCode.ts';
import { createVersionControl } from './core/update/versionControl.ts';

export interface PageStart {
  page: PageRecords;
  host: Host;
  platform: Platform;
  accessToken: AccessToken | null;
}

/** The services that reach the server or the address bar. Tests have their own in their place. */
const realWays = { createAddressBar, createHttp, createLateCode, createLogger, createSocket, createTexts };

/**
 * Makes each service of the core from what it needs, and lets the plugins listen. `startShell` then opens the first page.
 */
export function createShell(
  { page, host, platform, accessToken }: PageStart,
  plugins: Plugins,
  ways = realWays,
): Shell {
  const storage = createStorage(page);
  let offeredToken = accessToken?.token;
  if (accessToken && offeredToken) {
    const isAwaited = !accessToken.isSingleSignOn || isSignOnAwaited({ platform, storage });
    if (isAwaited && accessToken.isSingleSignOn) storage.data.loggedViaSSO = Date.now();
    if (!isAwaited || storage.data.token) {
      page.offer = { token: offeredToken, isAwaited };
      offeredToken = undefined;
    }
  }

  const broadcasts = events<BroadcastMessages>();
  const texts = ways.createTexts();
  const socket = ways.createSocket({ storage });
  const logger = ways.createLogger({ storage, platform, socket: () => socket });
  logger.log('storageVersionCounter', storage.data.storageVersionCounter);
  const toast = createToast({ logger, texts });
  const sound = createSound({ logger, platform, storage });
  sound.initialize(namedSounds);
  const loader = createLoader();
  const dialogs = createDialogs(platform);
  broadcasts.on('AUTH:RESET', () => {
    dialogs.cancelPersonal();
    toast.clear();
  });
  broadcasts.on('callControl:callEstablished', () => dialogs.setInCall(true));
  broadcasts.on('callControl:callEnded', () => dialogs.setInCall(false));
  const signIn = followSignIn(broadcasts);
  const onUnauthorized = createSessionCheck(() => auth, toast);
  const http = ways.createHttp({ storage, signIn, onUnauthorized });
  const ground = {
    page,
    host,
    platform,
    storage,
    broadcasts,
    texts,
    socket,
    logger,
    toast,
    sound,
    loader,
    dialogs,
    http,
  };

  const { routes } = plugins;
  const pages = createPages(routes, texts);
  const { url } = storage.features;
  const startPage = parseUrl(routes, platform.vuzix ? url.default.vuzix : url.default.all);
  const address = ways.createAddressBar(platform.isPhoneApp);
  const router: Router = createRouter({
    routes,
    address,
    fallback: startPage ?? { name: storage.features.state.default.all, params: {} },
    load: ({ name }) => {
      // While the first page loads there is none to go back to, so the router waits for its code without a limit.
      const patience = router.current.get() ? undefined : Infinity;
      return codeWithLine({ http, socket }, () => pages.load(name), patience);
    },
    holds: () => answerBack(shell),
    onUnknown() {
      const tell = () => toast.show({ text: 'training.editor.snackbar.pdfdownloaderror', type: 'warn' });
      // During the start the message would not be seen.
      if (storage.states.appReady) tell();
      else broadcasts.on('application:started', tell);
    },
    onFailure(error, { name, params }) {
      loader.hide();
      if (router.current.get()) return lateCode.fail(error, undefined, router.href(name, params));
      logger.error(error);
      void router.go('ERROR', { error });
    },
  });

  openRefusedFiles(() => ({ server: storage.data.credentials.hostname, token: storage.data.token }));
  const singleSignOn = createSingleSignOn(ground);
  const auth = createAuth({ ...ground, router, singleSignOn, offeredToken });
  const keptWork = createKeptWork({ ...ground, auth });
  const bookmarks = createBookmarks({ broadcasts, router });
  const app = createApp({ ...ground, auth, warnOfLowPower, failLate: (error) => lateCode.fail(error) });
  const line = createLine({
    registered: (act) => app.onEvent('register', act),
    disconnected: (act) => app.onEvent('disconnect', act),
    frame: window,
  });
  const sessionControl = createSessionControl({
    send: (name, ...content) => rcMessenger.send(name, ...content),
  });
  const callControl = createCallControl({
    ...ground,
    ...{ app, auth, line, router, sessionControl },
    captureScreen: async (isPressed) =>
      (await import('./core/call/captureScreen.ts')).captureScreen(shell, isPressed),
  });
  const core = { ...ground, app, auth, bookmarks, callControl, keptWork, line, router, sessionControl };
  const connection = createConnection(core);
  const lateCode = ways.createLateCode(core);
  const rcMessenger: RcMessenger = createRcMessenger({ ...core, connection });
  // The apps have their code on the device, and the start repeats its own requests: neither needs requests to be ended.
  const mayEnd = () => storage.states.appReady && !platform.isPhoneApp && !platform.desktopApp;
  freeConnections(socket, rcMessenger, mayEnd);
  const feature = createFeatures({
    ...core,
    featureDialogs: plugins.dialogs,
    rcDialog: createRcDialog({ dialogs }),
    rcMessenger,
  });
  // This guard must follow the one of `createFeatures`, which holds the first page back until the person is known.
  router.before(({ name }) => mayEnter(pages.routeOf(name), { auth, callControl, platform }));
  // Every page but the start page may restore work that was kept, so it waits until that has been read.
  router.before(({ name }) => name === storage.features.state.default.all || keptWork.ready.then(() => true));

  const panels = createPanels(core);
  makeWayForPages({ ...core, panels });
  const intent = createIntent({ ...core, feature });
  // The link may name what the next call is about. Who opens it before they have signed in needs it after that.
  broadcasts.on('AUTH:SIGNING_OUT', () => auth.isLoggedIn() && intent.resetIntentState());
  const linkService = createLinkService(core);

  const facingMode = createFacingMode(core);
  const detectDevices = createDetectDevices(core);
  const qosProvider = createQOSProvider(core);
  const sessionConfigurator = createSessionConfigurator({ ...core, facingMode, qosProvider });
  const devices = { detectDevices, facingMode, qosProvider };
  const deviceSettings = createDeviceSettings({ ...core, ...devices, sessionConfigurator });

  const versionControl = createVersionControl({ ...core, pages });
  const report = createReport({ ...core, intent, qosProvider, signIn, versionControl });
  const fileService = createFileService({ ...core, rcMessenger });

  function warnOfLowPower() {
    const warning = {
      title: texts.t('general.label.hint'),
      text: texts.t('app.low-power-mode-detection.text'),
      ok: texts.t('general.button.ok'),
    };
    ask(dialogs, warning, { multiple: true }).catch(() => {});
  }

  const shell: Shell = {
    ...core,
    ...devices,
    connection,
    rcMessenger,
    feature,
    intent,
    linkService,
    deviceSettings,
    versionControl,
    lateCode,
    report,
    panels,
    fileService,
    pages,
    places: plugins.places,
    service: services(() => shell),
    ofSignIn: createSignInShells(() => shell, signIn),
  };
  catchBackWhenNeeded(shell, address);
  for (const create of plugins.atStart) shell.service(create);
  return shell;
}
