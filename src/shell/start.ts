import { createElement } from 'react';
import { createRoot } from 'react-dom/client';

import { events } from '../shared/events.ts';
import { lazyPart } from '../ui/lazyPart.tsx';
import { createRcDialog } from './components/embedding/rcDialog.ts';
import { createApp, type App } from './core/app.ts';
import { createAuth } from './core/auth/auth.ts';
import { createSessionCheck } from './core/auth/sessionCheck.ts';
import { createSingleSignOn } from './core/auth/singleSignOn.ts';
import { createRcMessenger } from './core/bridge/rcMessenger.ts';
import { createCallControl } from './core/call/callControl.ts';
import { createFeatures } from './core/catalogue/featureService.ts';
import { createConnection } from './core/connection.ts';
import { createDetectDevices } from './core/devices/detectDevices.ts';
import { createDeviceSettings } from './core/devices/deviceSettings.ts';
import { createFacingMode } from './core/devices/facingMode.ts';
import { createSessionConfigurator } from './core/devices/sessionConfigurator.ts';
import { createQOSProvider } from './core/devices/speedTest.ts';
import { createFileService } from './core/fileService.ts';
import type { Host } from './core/host/host.ts';
import { isSmallScreen } from './core/isSmallScreen.ts';
import { createIntent } from './core/links/intent.ts';
import { createLinkService } from './core/links/linkService.ts';
import { createLogger } from './core/logger.ts';
import { createDialogs } from './core/overlays/dialogs.ts';
import { createLoader } from './core/overlays/loader.ts';
import { createPanels } from './core/overlays/panels.ts';
import { ask } from './core/overlays/question.ts';
import { createToast } from './core/overlays/toast.ts';
import { loadPage } from './core/pages.ts';
import type { Platform } from './core/platform.ts';
import { createReport } from './core/report.ts';
import { createAddressBar } from './core/router/addressBar.ts';
import { createRouter, parseUrl } from './core/router/router.ts';
import { mayEnter, routes } from './core/routes.ts';
import { createHttp } from './core/server/http.ts';
import { createSocket } from './core/server/socket.ts';
import { createSound } from './core/sound.ts';
import type { AccessToken, PageRecords } from './core/start/pageStart.ts';
import { startApplication, type StartFailure } from './core/start/startChain.ts';
import { createStorage } from './core/storage.ts';
import { createTexts, type TextLoader } from './core/texts.ts';
import { createVersionControl } from './core/update/versionControl.ts';
import { createAnnouncementService } from './features/announcements/announcementService.ts';
import { createAvailability } from './features/availability/availability.ts';
import { createNotificationService } from './features/notifications/notificationService.ts';
import { Root, type RootServices } from './frame/Root.tsx';

const SelectMediaDevices = lazyPart(() => import('./features/devices/SelectMediaDevices.tsx'));

interface PageStart {
  page: PageRecords;
  host: Host;
  platform: Platform;
  accessToken: AccessToken | null;
}

/** Puts the shell together. Every service is made here, once, from what it needs. */
function createShell({ page, host, platform, accessToken }: PageStart): RootServices & { texts: TextLoader } {
  const storage = createStorage(page);
  if (accessToken) storage.data.token = accessToken.token;
  if (accessToken?.isSingleSignOn) storage.data.loggedViaSSO = Date.now();

  const broadcasts = events();
  const texts = createTexts();
  const socket = createSocket({ storage });
  const logger = createLogger({ storage, platform, socket: () => socket });
  const toast = createToast({ logger });
  const sound = createSound({ logger, platform, storage });
  const loader = createLoader();
  const dialogs = createDialogs();
  const http = createHttp({ storage, onUnauthorized: createSessionCheck(() => auth) });

  const { url } = storage.features;
  const startPage = parseUrl(routes, platform.vuzix ? url.default.vuzix : url.default.all);
  const router = createRouter({
    routes,
    address: createAddressBar(platform.isPhoneApp),
    fallback: startPage ?? { name: storage.features.state.default.all, params: {} },
    load: loadPage,
    holds({ name }) {
      if (dialogs.isOpen()) {
        pressEscape();
        return true;
      }
      if (panels.open.get()) {
        panels.close();
        return true;
      }
      // A gloved hand that brushes the edge of the screen must not end a call.
      return name === 'conference' && callControl.getCallID() !== '';
    },
    onFailure(error) {
      logger.error(error);
      loader.hide();
      if (router.current.get()) toast.show({ text: 'general.label.systemNotReachable', type: 'error' });
      else void router.go('ERROR', { error });
    },
  });

  const singleSignOn = createSingleSignOn({ host, platform, storage });
  const auth = createAuth({
    http,
    storage,
    platform,
    page,
    router,
    socket,
    broadcasts,
    logger,
    singleSignOn,
  });
  const app = createApp({ platform, host, storage, logger, texts, toast, socket, auth, warnOfLowPower });
  const callControl = createCallControl({
    socket,
    auth,
    storage,
    app,
    platform,
    router,
    texts,
    loader,
    dialogs,
    toast,
    broadcasts,
  });
  const connection = createConnection({
    socket,
    http,
    auth,
    storage,
    app,
    router,
    callControl,
    broadcasts,
    logger,
    toast,
    page,
  });
  const rcMessenger = createRcMessenger({
    socket,
    auth,
    connection,
    storage,
    app,
    broadcasts,
    host,
    logger,
  });
  const feature = createFeatures({
    app,
    auth,
    broadcasts,
    callControl,
    dialogs,
    host,
    http,
    logger,
    platform,
    rcDialog: createRcDialog({ dialogs }),
    rcMessenger,
    router,
    socket,
    storage,
  });
  // After the features' own guard, which holds the first move until it is known who is here.
  router.before((to) => mayEnter(to, { auth, callControl, platform }));

  const panels = createPanels({ broadcasts, router });
  const intent = createIntent({ logger, page, platform, router, storage });
  const linkService = createLinkService({ host, logger, platform });

  const facingMode = createFacingMode({ platform, storage });
  const detectDevices = createDetectDevices({ storage, platform });
  const qosProvider = createQOSProvider({ socket, app });
  const sessionConfigurator = createSessionConfigurator({ storage, platform, facingMode, qosProvider });
  const deviceSettings = createDeviceSettings({
    storage,
    texts,
    detectDevices,
    facingMode,
    qosProvider,
    sessionConfigurator,
  });

  const versionControl = createVersionControl({
    app,
    dialogs,
    host,
    logger,
    platform,
    router,
    storage,
    texts,
  });
  const report = createReport({
    auth,
    http,
    intent,
    logger,
    platform,
    qosProvider,
    storage,
    toast,
    versionControl,
  });

  const fileService = createFileService({ app, auth, http, logger, rcMessenger });
  const announcementService = createAnnouncementService({
    app,
    auth,
    broadcasts,
    dialogs,
    http,
    logger,
    platform,
    router,
    socket,
  });
  const availability = createAvailability({ auth, broadcasts, dialogs, feature, http, logger, socket });
  const notificationService = createNotificationService({
    app,
    auth,
    broadcasts,
    callControl,
    feature,
    http,
    logger,
    page,
    panels,
    platform,
    socket,
    sound,
    storage,
    texts,
    toast,
  });

  function warnOfLowPower() {
    const warning = {
      title: texts.t('general.label.hint'),
      text: texts.t('app.low-power-mode-detection.text'),
      ok: texts.t('general.button.ok'),
    };
    ask(dialogs, warning, { multiple: true }).catch(() => {});
  }

  return {
    page,
    host,
    platform,
    storage,
    app,
    texts,
    router,
    http,
    logger,
    toast,
    sound,
    loader,
    dialogs,
    auth,
    socket,
    connection,
    rcMessenger,
    feature,
    intent,
    linkService,
    callControl,
    detectDevices,
    facingMode,
    deviceSettings,
    qosProvider,
    versionControl,
    report,
    panels,
    announcementService,
    availability,
    notificationService,
    fileService,
    broadcasts,
  };
}

/** Runs the shell: the first page shows as soon as the start has settled who is here and what they may do. */
export async function startShell(start: PageStart): Promise<void> {
  const shell = createShell(start);
  const { app, broadcasts, feature, loader, logger, platform, router, storage, texts } = shell;
  const application = logger.custom('application');
  application('is starting.');
  followWindowHeight(app, platform);

  router.after(() => loader.hide());
  router.start();
  await texts.use(storage.data.selectedLanguage).catch(() => texts.use('en'));
  createRoot(document.querySelector('.app') ?? document.body).render(createElement(Root, { shell }));
  if (storage.app.splashscreen.enabled) {
    const { showSplashscreen } = await import('./core/start/splashscreen.ts');
    showSplashscreen(shell);
  }

  try {
    await startApplication({
      ...shell,
      userAgent: navigator.userAgent,
      hideSplash: start.host.hideSplash,
      selectMediaDevices: () =>
        shell.dialogs.show(SelectMediaDevices, {}, { escapeToClose: false, fullscreen: isSmallScreen() }),
    });
  } catch (failure) {
    if (failure === ('PLATFORM_NOT_SUPPORTED' satisfies StartFailure)) {
      await feature.prepareEnabled();
      return void router.go('BROWSER_NOT_SUPPORTED');
    }
    if (failure !== ('IS_ADMIN' satisfies StartFailure)) {
      logger.error(failure);
      return void router.go('ERROR', { error: failure });
    }
  }

  await feature.prepareEnabled();
  await feature.get({ force: true });
  storage.states.appReady = true;
  feature.start();
  if (shell.auth.isAdmin()) return;
  void app.checkLowPowerMode();
  if (start.page.callTrigger?.accepted) broadcasts.send('callControl:callTrigger');
  application('is completely started and ready to use.');
}

/** Back closes a dialog as Escape does: one that asks before it goes asks then too. */
function pressEscape() {
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  document.activeElement?.dispatchEvent(escape);
}

/** The browser's own unit counts the bars that phones slide over the page. */
function followWindowHeight(app: App, { iOSApp }: Platform) {
  const measure = () => {
    const height = iOSApp ? outerHeight : innerHeight;
    document.documentElement.style.setProperty('--window-inner-height', `${height / 100}px`);
  };
  measure();
  app.onEvent('resize', measure);
  app.onEvent('orientation', measure);
}
