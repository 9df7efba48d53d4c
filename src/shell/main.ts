import type { GlassesDevice } from '../shared/glasses.ts';
import { equipOlderBrowsers } from '../shared/olderBrowsers.ts';
import { countPressOnce } from '../ui/countPressOnce.ts';
import { takeAllDigits } from '../ui/inputs/takeAllDigits.ts';
import { browserHost } from './core/host/browser.ts';
import { desktopHost, isDesktopHost } from './core/host/desktop.ts';
import { phoneHost } from './core/host/phone.ts';
import { detectPlatform } from './core/platform.ts';
import { createPageRecords, initializeApp, takeAccessToken } from './core/start/pageStart.ts';
import { startShell } from './start.ts';

equipOlderBrowsers();
countPressOnce(document);
takeAllDigits(document);
// `index.html` then says what to do.
if (!('toSorted' in Array.prototype)) throw new Error('This browser is too old.');

// The line is free while the scripts run.
document.querySelector('link[as="font"]')?.setAttribute('rel', 'preload');

const detect = () =>
  detectPlatform({
    userAgent: navigator.userAgent,
    system: navigator.platform,
    touchPoints: navigator.maxTouchPoints,
    isDesktopHost: isDesktopHost(),
    device: (globalThis as { device?: GlassesDevice }).device,
  });
const platform = detect();
const isPhone = platform.isPhoneApp || platform.androidApp;
const host = isPhone
  ? phoneHost({ isOwnApp: platform.isPhoneApp })
  : platform.desktopApp
    ? desktopHost()
    : browserHost({ isReady: platform.vuzix });
// Only when it is ready does the host tell which device this is. Some glasses are not known by anything else.
host.on('ready', () => Object.assign(platform, detect()));
const page = createPageRecords();
const accessToken = takeAccessToken();

function showNotice(title: string, text: string) {
  const heading = document.createElement('h1');
  heading.textContent = title;
  const advice = document.createElement('p');
  advice.textContent = text;
  document.body.replaceChildren(heading, advice);
  document.body.style.textAlign = 'center';
}

function startNOXAApp() {
  startShell({ page, host, platform, accessToken }).catch((error) => {
    console.error(error);
    if ((error as Error).name === 'SecurityError') {
      showNotice('Cookies are blocked', 'Allow cookies for this page in your browser, then reload it.');
    } else {
      showNotice('The app could not be loaded', 'Check your connection and reload the page.');
    }
  });
}

try {
  initializeApp({ page, host, platform, startNOXAApp });
} catch (error) {
  console.error(error);
  showNotice('This browser is currently not supported', 'Try Google Chrome, Microsoft Edge');
}
