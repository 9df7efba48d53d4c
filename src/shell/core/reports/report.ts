import type { ProblemReport } from '../../../protocol/problemReports.ts';
import { newestLines } from '../../../shared/texts/newestLines.ts';
import type { Auth } from '../auth/auth.ts';
import type { QOSProvider } from '../devices/speedTest.ts';
import type { Intent } from '../links/intent.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Platform } from '../platform.ts';
import type { Http } from '../server/http.ts';
import { blankField } from '../storage/secrets.ts';
import type { Storage } from '../storage/storage.ts';
import type { VersionControl } from '../update/versionControl.ts';
import { browserName } from './browserName.ts';
import type { Logger } from './logger.ts';

/** Tells support what this client sees. */
export interface Report {
  get(): Promise<ProblemReport>;
  /** True when the server has it; the person is told either way. */
  send(comments?: string): Promise<boolean>;
}

interface Needs {
  auth: Pick<Auth, 'getCurrentUser' | 'getServiceId'>;
  http: Http;
  intent: Pick<Intent, 'getIntentState'>;
  logger: Pick<Logger, 'error' | 'jsLog'>;
  platform: Platform;
  qosProvider: Pick<QOSProvider, 'getConnectionType' | 'getTestResults'>;
  /** Ends with the present sign-in. */
  signIn(): AbortSignal;
  storage: Storage;
  toast: Pick<Toast, 'show'>;
  versionControl: Pick<VersionControl, 'getVersion'>;
}

const LONGEST_LOG = 300_000;

/** What the client runs on, in a word. Glasses are Android devices as well. */
export function deviceName(platform: Platform, userAgent: string): string {
  const { android, androidApp, desktopApp, hmt1, iOS, vuzix } = platform;
  if (hmt1) return 'HMT-1';
  if (vuzix) return 'Vuzix';
  if (iOS) return 'iOS';
  if (androidApp) return 'Android app';
  if (android) return 'Android browser';
  return desktopApp ? 'Desktop-App' : browserName(userAgent);
}

export function createReport(needs: Needs): Report {
  const { auth, http, intent, logger, platform, qosProvider, signIn } = needs;
  const { storage, toast, versionControl } = needs;

  async function get(): Promise<ProblemReport> {
    const { autoUpdatePath, credentials, selectedCamera, selectedMicrophone, selectedOutput } = storage.data;
    const { enabled, path } = storage.app.update;
    return {
      versionInformation: await versionControl.getVersion(),
      user: [auth.getServiceId(), auth.getCurrentUser().email].filter(Boolean).join(' - '),
      autoUpdateEnabled: enabled,
      autoUpdatePath: autoUpdatePath || path || null,
      device: deviceName(platform, navigator.userAgent),
      hostname: credentials.hostname,
      newHostname: credentials.hostname,
      versions: storage.versions,
      speedTestResults: qosProvider.getTestResults(),
      connectionType: qosProvider.getConnectionType(),
      userAgent: navigator.userAgent,
      selectedCamera,
      selectedMicrophone,
      selectedOutput,
      contextData: JSON.stringify(intent.getIntentState(), blankField),
      jsLog: newestLines(logger.jsLog, LONGEST_LOG),
    };
  }

  return {
    get,
    async send(comments) {
      try {
        const body = { ...(await get()), ...(comments && { comments }) };
        await http.call('POST /api/problemreports', { body, signal: signIn() });
      } catch (error) {
        logger.error(new Date(), error);
        toast.show({ text: 'dialog.problemreport.toast.failed', type: 'error' });
        return false;
      }
      toast.show({ text: 'dialog.problemreport.toast.sent', type: 'success' });
      return true;
    },
  };
}
