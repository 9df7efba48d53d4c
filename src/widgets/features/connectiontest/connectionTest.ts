import { ANY_LINE, deliver } from '../../../shared/requests/deliver.ts';
import type { TextKey } from '../../app/translations.ts';
import type { Widgets } from '../../app/widgets.ts';
import { connectionTestSlice } from './connectionTestSlice.ts';
import { socketProbeAddress } from './hostFacts.ts';
import { telephonyPlatform } from './kazoo/testConference.ts';
import { connectionTestReport } from './report.ts';
import { createRun, type Run, type Step, type TestSettings } from './run.ts';
import { testApplicationServer } from './steps/testApplicationServer.ts';
import { testCameras } from './steps/testCameras.ts';
import { testMicrophones } from './steps/testMicrophones.ts';
import { testUpdates } from './steps/testUpdates.ts';
import { testWebRtc } from './steps/testWebRtc.ts';

export type StepId = 'CAM' | 'MIC' | 'APP' | 'UP' | 'RTC';

/** The steps in the order of a full run. `heading` begins the lines of a step that runs alone. */
const STEPS = [
  { id: 'CAM', heading: 'feature.connectiontest.seperate.cam', test: testCameras },
  { id: 'MIC', heading: 'feature.connectiontest.seperate.mic', test: testMicrophones },
  { id: 'APP', heading: 'feature.connectiontest.seperate.app', test: testApplicationServer },
  { id: 'UP', heading: 'feature.connectiontest.seperate.up', test: testUpdates },
  { id: 'RTC', heading: 'feature.connectiontest.seperate.rtc', test: testWebRtc },
] as const satisfies { id: StepId; heading: TextKey; test: Step }[];

type Needs = Pick<
  Widgets,
  'createLogger' | 'frame' | 'platformService' | 'restClient' | 'translationService' | 'widgetsStore'
>;

/** The iOS app has its real-time media in the shell's window only; what runs here takes them from there. */
function hostOf({ platformService, frame }: Needs) {
  const isIOSApp = platformService.isIOSApp();
  if (isIOSApp) Object.assign(frame, { RTCPeerConnection: Reflect.get(parent, 'RTCPeerConnection') });
  const isInApp = platformService.hasPhoneHost() || platformService.isDesktopHost();
  return {
    isIOSApp,
    devices: (isIOSApp ? parent : frame).navigator.mediaDevices as MediaDevices | undefined,
    address: isInApp ? platformService.host.url : frame.location.href,
  };
}

/** In ms. Where there is no line, a test says so, and doesn't wait for its settings any longer. */
const PATIENCE = 20_000;

/** Tries what a call needs on this device and in this network, one test at a time. */
export function createConnectionTest(needs: Needs) {
  const { widgetsStore, restClient, platformService, frame } = needs;
  const logger = needs.createLogger('Connection test');
  const send = connectionTestSlice.sender(widgetsStore.dispatch);
  const page = new AbortController();
  let settings: Promise<TestSettings> = Promise.resolve({});
  const findTelephony = (known: TestSettings) => telephonyPlatform(known, page.signal, frame.localStorage);
  let telephony = settings.then(findTelephony);
  let isKnown = true;
  let latest = new AbortController();

  // Closing the dialog takes the frame away, but an app's camera would stay on.
  frame.addEventListener('pagehide', () => {
    latest.abort();
    page.abort();
  });

  function askForSettings(): void {
    isKnown = true;
    const ask = (signal: AbortSignal) => restClient.call('POST /api/connectiontest/constants', { signal });
    const signal = AbortSignal.any([page.signal, AbortSignal.timeout(PATIENCE)]);
    // Some networks let no socket through, and the test is there to say so.
    settings = deliver(ask, { line: ANY_LINE, signal }).then(
      (constants) => ({ ...constants, NOXA_WEBSOCKET: socketProbeAddress(platformService.host.url) }),
      (error: unknown) => {
        console.error(error);
        isKnown = false;
        return {};
      },
    );
    telephony = settings.then(findTelephony);
  }

  /** Ends the test before, with its devices and its call. */
  function begin(isFull: boolean) {
    latest.abort();
    // The line may be back since: without these settings every server would seem to be away.
    if (!isKnown) askForSettings();
    latest = new AbortController();
    const player = new Audio();
    // Safari plays a sound later only where something was loaded in a press.
    player.load();
    return createRun(needs, {
      isFull,
      signal: latest.signal,
      settings,
      telephony,
      host: hostOf(needs),
      player,
    });
  }

  /** False when another test has begun meanwhile. A step that breaks down doesn't keep the others from running. */
  async function take(step: Step, run: Run): Promise<boolean> {
    await step(run).catch((error: unknown) => {
      if (!run.signal.aborted) logger.error(error);
    });
    return !run.signal.aborted;
  }

  return {
    onSetConstant(): void {
      send('REQUEST_CONNECTIONTEST_CONSTANTS')();
      askForSettings();
    },

    async onStartTests(): Promise<void> {
      const run = begin(true);
      run.send('CLEAR_STATE')();
      run.send('START_TESTS')();
      for (const { test } of STEPS) if (!(await take(test, run))) return;
      // Until then the microphone may be on, and the report lacks something.
      await Promise.allSettled(run.latecomers);
      run.send('TESTS_DONE')();
      run.send('RTC_DONE')();
      run.send('STOP_TESTS')();
    },

    async onStartTest(id: StepId): Promise<void> {
      const { heading, test } = STEPS.find((step) => step.id === id)!;
      const run = begin(false);
      run.send(id)();
      run.send('CLEAR_STATE')();
      run.tell('heading', heading);
      if ((await take(test, run)) && id === 'RTC') run.send('RTC_DONE')();
    },

    /** Fails when the server didn't take them. */
    async onMailSend(): Promise<void> {
      const { signal } = latest;
      const body = connectionTestReport(connectionTestSlice.of(widgetsStore.getState()));
      await restClient.call('POST /api/users/webrtctest', { body });
      // The results of a new test have yet to be sent.
      if (!signal.aborted) send('MAIL_SEND')();
    },

    /** Ends the running test. */
    stop: () => latest.abort(),
  };
}
