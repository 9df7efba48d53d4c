import { createElement } from 'react';
import { createRoot, type Root as ReactRoot } from 'react-dom/client';

import { bringAlong } from '../shared/loadCode.ts';
import { loadPart } from '../ui/lazyPart.tsx';
import type { App } from './core/app.ts';
import { buildCatalogue } from './core/catalogue/catalogue.ts';
import type { FeatureDialogs } from './core/catalogue/featureService.ts';
import { isSmallScreen } from './core/isSmallScreen.ts';
import type { Platform } from './core/platform.ts';
import { joinPlugins, type Plugin, type Plugins } from './core/plugin.ts';
import type { Shell } from './core/shell.ts';
import { startApplication, type StartFailure } from './core/start/startChain.ts';
import { createShell, type PageStart } from './createShell.ts';
import frame from './frame/plugin.ts';
import { Root } from './frame/Root.tsx';

const features = import.meta.glob<Plugin>('./features/*/plugin.ts', { eager: true, import: 'default' });

/** In ms. The first drawing waits no longer for what the start finds out. Each drawing takes a cheap phone a while. */
const LONGEST_SILENCE = 100;

/** Runs the shell: the first page shows as soon as the start has settled who is here and what they may do. */
export async function startShell(start: PageStart): Promise<void> {
  const plugins = joinPlugins([frame, ...Object.values(features)]);
  const shell = createShell(start, plugins);
  const { app, broadcasts, feature, loader, logger, platform, router, storage, texts } = shell;
  const application = logger.custom('application');
  application('is starting.');
  if (import.meta.env.DEV) tellMissingRecords(plugins, shell);
  followWindowHeight(app, platform);

  router.after(() => loader.hide());
  router.start();
  // The page's code loads while the server says who is signed in. A failure shows when the page opens.
  shell.pages.load(feature.getStartPage()).catch(() => {});
  const chooseDevices = plugins.dialogs.PERIPHERAL_SETTINGS;
  if (chooseDevices && !storage.data.devicesSaved && !platform.vuzix) {
    loadPart(chooseDevices).catch(() => {});
    // The first list of devices takes the browser most of a second.
    shell.detectDevices.refreshAndValidateDevices().catch(() => {});
  }
  // When the server doesn't answer, its address may be wrong: the menu, where it can be changed, must be there.
  shell.http.isUnanswered.watch(() => {
    if (!storage.states.appReady)
      void feature.prepareEnabled().then(() => broadcasts.send('features:updated'));
  });
  // Without its texts nothing can be shown.
  await shell.http.insist(() => texts.use(storage.data.selectedLanguage).catch(() => texts.use('en')), {
    isFinal: () => false,
    onRetry: tellFailure,
  });
  let root: ReactRoot | undefined;
  const draw = () => {
    if (root) return;
    root = createRoot(document.querySelector('.app') ?? document.body);
    root.render(createElement(Root, { shell }));
  };
  setTimeout(draw, LONGEST_SILENCE);
  if (storage.app.splashscreen.enabled) {
    await import('./core/start/splashscreen.ts').then(
      ({ showSplashscreen }) => showSplashscreen(shell),
      logger.error,
    );
  }

  async function showAtStart(dialog?: FeatureDialogs[string]) {
    const options = {
      plain: true,
      escapeToClose: false,
      outlastsSignOut: true,
      kind: 'mustAnswer' as const,
      fullscreen: isSmallScreen(),
    };
    if (!dialog) return;
    const part = await loadPart(dialog);
    draw();
    await shell.dialogs.show(part, {}, options);
  }

  async function settleOffer() {
    const { offer } = start.page;
    if (!offer) return;
    const { continueAs } = await import('./components/continueAs.ts');
    await continueAs(shell, offer.token, offer.isAwaited);
  }

  let asked: Promise<unknown> | undefined;

  try {
    await startApplication({
      ...shell,
      detectDevices: {
        refreshAndValidateDevices() {
          // The person is known by now, so the list of features is asked for while the devices are looked up.
          asked = feature.get({ force: true });
          return shell.detectDevices.refreshAndValidateDevices();
        },
      },
      settleOffer: () => settleOffer().catch(logger.error),
      userAgent: navigator.userAgent,
      canCall: 'RTCPeerConnection' in window,
      hideSplash: start.host.hideSplash,
      selectMediaDevices() {
        // The person may take minutes to choose: the list is asked for again afterwards.
        asked = undefined;
        return showAtStart(chooseDevices);
      },
      testResolution: () => showAtStart(plugins.dialogs.RESOLUTION_TEST),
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
  await (asked ?? feature.get({ force: true }));
  storage.states.appReady = true;
  bringAlong(texts.whole);
  feature.start();
  draw();
  // The administration needs it, too: without the listener for dropped files the browser would open them in its place.
  broadcasts.send('application:started');
  if (shell.auth.isAdmin()) return;
  void app.checkLowPowerMode();
  if (start.page.callTrigger?.accepted) broadcasts.send('callControl:callTrigger');
  application('is completely started and ready to use.');
}

/** Tells who adds a page why it doesn't open. */
function tellMissingRecords({ routes }: Plugins, { storage }: Shell) {
  const catalogue = buildCatalogue(storage.app.features.custom);
  for (const { name } of routes.filter((route) => !catalogue.has(route.name.toUpperCase())))
    console.warn(
      `The page ${name} can't open: src/shell/core/catalogue/catalogue.ts has no record of that name.`,
    );
}

/** Shows the text of `index.html` that says that the start has failed, with the button that reloads the page. */
function tellFailure() {
  const [waiting, lost] = document.querySelectorAll<HTMLElement>('.first-paint span');
  if (waiting && lost) [waiting.hidden, lost.hidden] = [true, false];
}

/** Keeps the window's height in a CSS variable: the unit `vh` also counts the bars that phones lay over the page. */
function followWindowHeight(app: App, { iOSApp }: Platform) {
  const measure = () => {
    const height = iOSApp ? outerHeight : innerHeight;
    document.documentElement.style.setProperty('--window-inner-height', `${height / 100}px`);
  };
  measure();
  app.onEvent('resize', measure);
  app.onEvent('orientation', measure);
}
