import type { VersionInformation } from '../../../protocol/problemReports.ts';
import { isWriting } from '../../../ui/dialogs/focusedControl.ts';
import type { App } from '../app.ts';
import type { Host, UpdateConfiguration, UpdateFailure } from '../host/host.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { Router } from '../router/router.ts';
import type { Storage } from '../storage/storage.ts';
import type { createInstaller, InstallerNeeds, UpdateOutcome } from './installUpdate.ts';

/** Keeps the pages new that the phone apps carry. */
export interface VersionControl {
  /** What the host doesn't tell stays empty. */
  getVersion(): Promise<VersionInformation>;
  /** The version of a phone's system; null on other devices. */
  getOSVersion(): string | null;
  /** Has to be called after an installation or an update, before the first use. */
  prepareApplicationData(): Promise<void>;
  /** Checks now, and whenever the app comes back to the front; resolves when the first check has ended. */
  start(): Promise<void>;
  /** One check at a time, for everybody who asks. */
  updateApp(): Promise<UpdateOutcome>;
  /** Takes the pages from another place. */
  changeCodePushConfig(configuration?: UpdateConfiguration): Promise<UpdateOutcome>;
}

interface Needs extends InstallerNeeds {
  app: Pick<App, 'onEvent' | 'reload' | 'trigger'> & { state: Pick<App['state'], 'inIntent'> };
  host: Pick<Host, 'appVersion' | 'codeUpdate' | 'messages' | 'quit'>;
  logger: Pick<Logger, 'dev' | 'error' | 'log'>;
  platform: Platform;
  router: Pick<Router, 'current' | 'go' | 'screens'>;
  storage: Pick<Storage, 'app' | 'data' | 'versions'>;
}

const PATIENCE = 15_000;

function typeOf({ iOSApp, androidApp, desktopApp }: Platform): VersionInformation['type'] {
  if (iOSApp) return 'iOS';
  if (androidApp) return 'androidApp';
  return desktopApp ? 'electron' : 'web';
}

/** The system's version as a phone's browser names it. */
export function readOSVersion(userAgent: string, { iOSApp, androidApp }: Platform): string | null {
  if (iOSApp) {
    const [, major = '0', minor = '0', patch = '0'] = /OS (\d+)_(\d+)(?:_(\d+))?/.exec(userAgent) ?? [];
    return [major, minor, patch].join('.');
  }
  return androidApp ? (/android ([\d.]+)/.exec(userAgent.toLowerCase())?.[1] ?? 'false') : null;
}

export function createVersionControl(
  needs: Needs,
  loadInstaller = () => import('./installUpdate.ts'),
): VersionControl {
  const { app, callControl, host, logger, platform, router, storage } = needs;
  let running: Promise<UpdateOutcome> | null = null;
  let installer: ReturnType<typeof createInstaller> | undefined;

  async function getVersion() {
    const information: VersionInformation = { type: typeOf(platform), version: '', chcp: null };
    if (information.type === 'web') return { ...information, version: storage.versions.client.version };
    try {
      information.version = (await host.appVersion?.()) ?? '';
      information.chcp = (await host.codeUpdate?.versions()) ?? null;
    } catch (error) {
      logger.error(error);
    }
    return information;
  }

  /** Only the phone apps carry their pages, and the installer's code among them. */
  async function install(place?: string): Promise<UpdateOutcome> {
    if (!host.codeUpdate || !storage.app.update.enabled) return undefined;
    const { createInstaller } = await loadInstaller();
    installer ??= createInstaller(needs, host.codeUpdate);
    return installer(place);
  }

  async function changeCodePushConfig(configuration?: UpdateConfiguration) {
    const file = configuration?.['config-file'];
    if (!file) throw new Error('No configuration provided.');
    const signal = AbortSignal.timeout(PATIENCE);
    const answer = await fetch(file, { method: 'HEAD', credentials: 'omit', signal });
    if (!answer.ok) throw new Error(`${file} answers ${answer.status}.`);
    await host.codeUpdate?.configure(configuration).catch(({ description }: UpdateFailure) => {
      throw new Error(description);
    });
    const outcome = await install(file);
    storage.data.autoUpdatePath = file.replace(/\/chcp\.json$/, '');
    return outcome;
  }

  function updateApp() {
    const path = storage.data.autoUpdatePath;
    running ??= (path ? changeCodePushConfig({ 'config-file': `${path}/chcp.json` }) : install()).finally(
      () => {
        running = null;
        app.trigger('afterUpdate');
      },
    );
    return running;
  }

  async function checkOn(event: 'Ready-Event' | 'Resume-Event') {
    const name = `Version-Control (${event}):`;
    logger.dev(`${name} Checking for update.`);
    // Neither a call, nor the way into one, nor what its page still finishes, nor somebody who chooses a file may be cut
    // short.
    const isOnCallPage = ['conference', 'join'].includes(router.current.get()?.name.toLowerCase() ?? '');
    if (callControl.isCallUnderWay() || isOnCallPage || app.state.inIntent) return;
    // Newer pages open at the first screen of the page. Who has gone further, or writes, gets them at a later return.
    if (router.screens.isInner() || isWriting()) return;
    try {
      logger.log(name, await updateApp());
    } catch (error) {
      logger.error(`${name} Failed to update application.`, error);
    }
  }

  async function prepareData() {
    const { type, version } = await getVersion();
    logger.log(`VERSIONCONTROL: version: ${version} type: ${type}`);
    // Without a version every start would look like the first.
    if (type === 'web' || !version) return;
    if (storage.data.appVersion === version) {
      return logger.log('VERSIONCONTROL: local appdata is already configured');
    }
    logger.log('VERSIONCONTROL: first app start after update/installation');
    logger.log(`VERSIONCONTROL: preparing local appdata for ${type.toLowerCase()}`);
    if (type === 'electron') host.messages?.send('deleteAppData');
    logger.log('VERSIONCONTROL: init version');
    storage.data.appVersion = version;
  }

  return {
    getVersion,
    getOSVersion: () => readOSVersion(navigator.userAgent, platform),
    prepareApplicationData: () =>
      prepareData().catch((error) => logger.error('Error preparing application data', error)),
    start() {
      app.onEvent('resume', () => void checkOn('Resume-Event'));
      return checkOn('Ready-Event');
    },
    updateApp,
    changeCodePushConfig,
  };
}
