import { browserName } from '../reports/browserName.ts';
import type { Shell } from '../shell.ts';
import { ownLanguage } from '../texts/ownLanguage.ts';

export type StartFailure = 'PLATFORM_NOT_SUPPORTED' | 'IS_ADMIN' | 'DEVICES_NOT_SELECTED';

type StartNeeds = Pick<
  Shell,
  | 'app'
  | 'auth'
  | 'callControl'
  | 'facingMode'
  | 'host'
  | 'logger'
  | 'platform'
  | 'router'
  | 'storage'
  | 'versionControl'
> & {
  detectDevices: Pick<Shell['detectDevices'], 'refreshAndValidateDevices'>;
  userAgent: string;
  /** Some locked devices take media connections out of a good browser: the others would stand alone in the call. */
  canCall: boolean;
  hideSplash?(): void;
  /** Settles whether somebody else goes on here, whose sign-in came with the start. */
  settleOffer(): Promise<void>;
  /** Lets the person choose camera and microphone; rejects when they don't. */
  selectMediaDevices(): Promise<unknown>;
  /** Finds out what a phone's cameras deliver. */
  testResolution(): Promise<unknown>;
};

interface Step {
  name: string;
  /** Ends the start with its failure, or with whatever it throws. */
  run(shell: StartNeeds): void | Promise<StartFailure | void> | StartFailure;
}

/** What must be settled before the first page, in this order. */
const steps: Step[] = [
  {
    name: 'checkPlatform',
    run({ platform, storage, userAgent, canCall, logger }) {
      const { supported } = storage.platforms;
      const isKnown = supported.includes(browserName(userAgent)) || supported.includes(userAgent);
      if (!platform.isPhoneApp && !(isKnown && canCall)) return 'PLATFORM_NOT_SUPPORTED';
      logger.custom('application')('Platform is supported.');
    },
  },
  {
    name: 'isAppReady',
    async run({ platform, app, hideSplash, logger, versionControl }) {
      if (!platform.vuzix && !platform.iOSApp && !platform.androidApp) return;
      await new Promise<void>((resolve) => app.onEvent('ready', () => resolve()));
      await versionControl.start();
      logger.custom('application')('is up to date and ready.');
      hideSplash?.();
    },
  },
  {
    name: 'checkPermissions',
    async run({ app, host: { permissions }, router }) {
      if (!permissions || (await permissions.areGranted())) return;
      const granted = new Promise<void>((resolve) => app.onEvent('permissionsGranted', () => resolve()));
      void router.go('PERMISSIONS_NOT_GRANTED');
      await granted;
    },
  },
  {
    name: 'prepareApplicationData',
    // The start doesn't wait for it.
    run: ({ versionControl }) => void versionControl.prepareApplicationData(),
  },
  {
    name: 'checkLogin',
    async run({ auth, logger }) {
      if ((await auth.checkLoginInformation()) !== 'ok') return;
      logger.custom('application')('is logged in.');
      if (auth.getRole() === 'api-user') await auth.logout();
    },
  },
  {
    name: 'settleOffer',
    run: ({ settleOffer }) => settleOffer(),
  },
  {
    name: 'isNotAdmin',
    run: ({ auth }) => (auth.isAdmin() ? 'IS_ADMIN' : undefined),
  },
  {
    name: 'setLanguage',
    run: (shell) => shell.app.setLanguage(ownLanguage(shell)),
  },
  {
    name: 'checkPossibleResolutions',
    async run({ platform, storage, facingMode, logger, testResolution }) {
      const isKnown = facingMode.isFacingModeSet() && storage.data.possibleFacingModes.length > 0;
      if (platform.androidApp && facingMode.isUsingFacingMode() && !isKnown)
        await testResolution().catch(logger.error);
    },
  },
  {
    name: 'selectMediaDevices',
    async run({ callControl, platform, storage, detectDevices, facingMode, selectMediaDevices }) {
      // A call that was accepted meanwhile begins, and does without what is missing. So does one with somebody who has
      // entered this client's number.
      if (callControl.getCallID() || callControl.isServiceRequested()) return;
      const { devicesSaved, possibleFacingModes } = storage.data;
      if (platform.vuzix || (devicesSaved && (await detectDevices.refreshAndValidateDevices()))) return;
      const mayChooseSide = !facingMode.isFacingModeSet() && possibleFacingModes.length > 0;
      if (facingMode.isUsingFacingMode() && !mayChooseSide) return;
      try {
        await selectMediaDevices();
      } catch {
        return 'DEVICES_NOT_SELECTED';
      }
    },
  },
];

export async function startApplication(shell: StartNeeds): Promise<void> {
  for (const { name, run } of steps) {
    shell.logger.dev(new Date().toISOString(), `##### Entering ${name} function.`);
    const failure = await run(shell);
    if (failure) throw failure;
  }
}
