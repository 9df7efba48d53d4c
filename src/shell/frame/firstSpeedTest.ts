import { qualitySteps } from '../core/devices/quality.ts';
import type { Shell } from '../core/shell.ts';

const RETRY_TIME = 1000;

type Needs = Pick<
  Shell,
  'app' | 'page' | 'qosProvider' | 'router' | 'socket' | 'storage' | 'texts' | 'toast'
>;

/** At a fresh start the line to the server is measured as soon as it stands, and with it the video quality chosen. */
export function startFirstSpeedTest(shell: Needs, signal: AbortSignal): void {
  const { app, page, qosProvider, router, socket, storage, texts, toast } = shell;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const end = () => {
    signal.removeEventListener('abort', end);
    clearTimeout(timer);
    app.removeEvent('connect', check);
  };

  function check() {
    clearTimeout(timer);
    if (socket.connected && page.deviceReady.ready) {
      end();
      void measure();
    } else {
      timer = setTimeout(check, RETRY_TIME);
    }
  }

  async function measure() {
    if (!storage.states.freshStart) return;
    const quality = await qosProvider.performFullSpeedTest();
    // An earlier frame may have waited for the same test.
    if (!storage.states.freshStart) return;
    storage.states.speedTestCompleted = true;
    storage.states.freshStart = false;
    if (router.current.get()?.name === 'BROWSER_NOT_SUPPORTED') return;
    // What somebody is reading matters more.
    if (toast.current.get()) return;
    const step = qualitySteps(texts.t).find(({ id }) => id === quality);
    toast.show({ text: `${texts.t('dialog.selectQuality.text.videoQualityConfigured')} ${step?.name}` });
  }

  signal.addEventListener('abort', end);
  app.onEvent('connect', check);
  check();
}
