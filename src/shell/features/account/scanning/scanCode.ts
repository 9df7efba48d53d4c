import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { RequestError, isAnswer } from '../../../../shared/requests/RequestError.ts';
import { continueAs } from '../../../components/continueAs.ts';
import { readLaunchLink } from '../../../core/links/launchLink.ts';
import { answerBack } from '../../../core/router/back.ts';
import type { Shell } from '../../../core/shell.ts';
import { enterClient } from '../enterClient.ts';
import { readCode } from './readCode.ts';
import { judgeCode } from './scannedCode.ts';

type Needs = Pick<Shell, 'host' | 'logger' | 'toast'> &
  Parameters<typeof answerBack>[0] &
  Parameters<typeof continueAs>[0] &
  Parameters<typeof enterClient>[0];

export const leaveScanner = ({ router, storage }: Pick<Shell, 'router' | 'storage'>) =>
  void router.go(storage.features.state.default.all);

/** The code that the host's scanner or the browser's camera sees; null where there is neither. */
function readerOf({ host, platform }: Needs, video: HTMLVideoElement, signal: AbortSignal) {
  const { iOSApp, androidApp, vuzix, safariMobile, chromeMobile } = platform;
  const { scanner } = host;
  if (scanner && (iOSApp || androidApp || vuzix)) {
    signal.addEventListener('abort', () => scanner.stop(), { once: true });
    return scanner.scan();
  }
  return safariMobile || chromeMobile ? readCode(video, signal) : null;
}

/** Machines carry codes of their makers, too: those would end on the start page without a word. */
function leadsNowhere(link: string, { app, data }: Needs['storage']) {
  try {
    const { origin, pathname } = new URL(link);
    if (pathname === '/') return origin !== new URL(data.credentials.hostname).origin;
    return !readLaunchLink(link, app.scheme);
  } catch {
    return true;
  }
}

async function signIn(shell: Needs, code: string) {
  const { auth, http } = shell;
  const { token } = await http.call('POST /auth/local/qrcodelogin', { body: { qrl: code } });
  await continueAs(shell, token, true);
  if (!auth.isLoggedIn()) throw new Error('The user of this code could not be loaded.');
  await enterClient(shell);
}

/** Reads one code and does what it is for. Ends with another page unless the scan was called off. */
export async function scanCode(
  shell: Needs,
  video: HTMLVideoElement,
  signal: AbortSignal,
  onRead?: () => void,
): Promise<void> {
  const { host, logger, storage, toast } = shell;
  const goBack = () => {
    if (!answerBack(shell)) leaveScanner(shell);
  };
  host.on('backbutton', goBack, { signal });
  const fail = (text: string, error: unknown) => {
    if (signal.aborted) return;
    logger.error(error);
    toast.show({ text, type: 'error' });
    leaveScanner(shell);
  };

  const reading = readerOf(shell, video, signal);
  if (!reading) {
    logger.log('Dependency QRScanner is missing.');
    leaveScanner(shell);
    return;
  }
  let text: string;
  try {
    text = await reading;
    onRead?.();
  } catch (error) {
    if (fieldsOf(error).name === 'SCAN_CANCELED') return;
    return fail('views.qrCodeScanner.error.noCamera', error);
  }

  const code = judgeCode(text, storage.app.scheme);
  if (!code) return fail('views.qrCodeScanner.error.invalidQRCode', new Error('Invalid URL.'));
  if ('link' in code) {
    document.dispatchEvent(new CustomEvent('launchurlEvent', { detail: { launchurl: code.link } }));
    if (leadsNowhere(code.link, storage))
      toast.show({ text: 'views.qrCodeScanner.error.invalidQRCode', type: 'error' });
    return;
  }
  try {
    await signIn(shell, code.signIn);
    if (shell.auth.isAdmin()) leaveScanner(shell);
  } catch (error) {
    const isServerGone = error instanceof RequestError && !isAnswer(error);
    fail(
      isServerGone ? 'general.label.systemNotReachable' : 'views.qrCodeScanner.error.invalidQRCode',
      error,
    );
  }
}
