import { setTimeout as pause } from 'node:timers/promises';

import { chromium, type Browser, type CDPSession, type Page } from 'playwright-core';
import { TestRunner } from 'vitest';

import { hosts, type HostName } from '../hosts/hosts.ts';
import type { StandIn } from '../hosts/standIn.ts';

const USER_AGENT =
  'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/156.0.0.0 Safari/537.36';

/**
 * The pages of an address bar that nobody sees cost each browser seconds.
 * The others are the driver's own list, which this one replaces.
 */
const UNWANTED = `WebUIOmniboxPopup WebUIOmniboxAimPopup WebUIOmniboxFullPopup PreloadTopChromeWebUI
  AvoidUnnecessaryBeforeUnloadCheckSync DestroyProfileOnBrowserClose HttpsUpgrades HttpsFirstBalancedModeAutoEnable
  LensOverlay MediaRouter PaintHolding SuppressFullscreenFromUnfocusedView ThirdPartyStoragePartitioning
  AvoidCorsURLLoaderRestartOnRedirect OptimizationHints NetworkTimeServiceQuerying AimEnabled PreconnectToSearch`;

declare global {
  interface Window {
    mediaConnections?: RTCPeerConnection[];
    /** The browser's own report, whatever a host makes of `getStats`. */
    reportOf(connection: RTCPeerConnection): Promise<RTCStatsReport>;
  }
}

/** Runs in every frame before its own code, so that the tests can ask each media connection what really arrives. */
function rememberConnections() {
  const connections: RTCPeerConnection[] = [];
  window.mediaConnections = connections;
  const { getStats } = RTCPeerConnection.prototype;
  window.reportOf = (connection) => getStats.call(connection);
  window.RTCPeerConnection = new Proxy(window.RTCPeerConnection, {
    construct(original, args) {
      const connection = Reflect.construct(original, args);
      connections.push(connection);
      return connection;
    },
  });
}

async function received(this: void) {
  const connections = window.mediaConnections ?? [];
  const sum = { frames: 0, energy: 0, standstill: 0 };
  for (const connection of connections) {
    if (connection.connectionState === 'closed') continue;
    for (const report of (await window.reportOf(connection)).values()) {
      if (report.type !== 'inbound-rtp') continue;
      sum.frames += report.framesDecoded ?? 0;
      sum.standstill += (report.totalFreezesDuration ?? 0) * 1000;
      sum.energy += report.kind === 'audio' ? (report.totalAudioEnergy ?? 0) : 0;
    }
  }
  return sum;
}

/** The bits a second that the encoder of the outgoing picture aims at. */
async function aimedRate(this: void) {
  const connections = window.mediaConnections ?? [];
  const open = connections.filter(({ connectionState }) => connectionState === 'connected');
  const reports = await Promise.all(open.map(window.reportOf));
  return reports
    .flatMap((report) => [...report.values()])
    .find(({ type, kind }) => type === 'outbound-rtp' && kind === 'video')?.targetBitrate as
    | number
    | undefined;
}

/** Whether the microphone reaches a connection, whatever its button shows. */
function sendsSound(this: void) {
  const connections = window.mediaConnections ?? [];
  return connections
    .flatMap((connection) => connection.getSenders())
    .some(({ track }) => track?.kind === 'audio' && track.enabled && track.readyState === 'live');
}

interface Equipment {
  width?: number;
  height?: number;
  /** Dots of the screen for each pixel of the page. */
  sharpness?: number;
  /** The model of smart glasses. */
  model?: string;
  host?: HostName;
  /** The second is a depth camera, whose picture no call carries: choose the first or the third. */
  cameras?: number;
  /** A file that the camera shows in place of its test picture. */
  film?: string;
  /** Run after those of the host, so they can also break or take away a plugin. */
  standIns?: StandIn[];
}

/** The browser that all runs use. */
export const BROWSER = process.env.CHROMIUM || '/usr/bin/chromium';

/** One person with a browser, a camera and a microphone of their own. The camera moves, the microphone beeps. */
export async function person(address: string, equipment: Equipment = {}) {
  const host = equipment.host && hosts[equipment.host];
  const { width = 1280, height = 800, sharpness = 1, model, film, standIns = [] } = equipment;
  const cameras = equipment.cameras ?? host?.cameras ?? 1;
  const browserAgent = model
    ? USER_AGENT.replace('X11; Linux x86_64', `Linux; Android 13; ${model}`)
    : USER_AGENT;
  const browser: Browser = await chromium.launch({
    executablePath: BROWSER,
    // Many containers name no language, and there Chromium finds no file whose name has other letters than English.
    env: { ...process.env, LC_ALL: 'C.UTF-8' },
    args: [
      '--allow-loopback-in-peer-connection',
      `--use-fake-device-for-media-stream=device-count=${cameras}`,
      ...(film ? [`--use-file-for-fake-video-capture=${film}`] : []),
      '--use-fake-ui-for-media-stream',
      '--disable-background-networking',
      `--disable-features=${UNWANTED.replaceAll(/\s+/g, ',')}`,
    ],
  });
  const context = await browser.newContext({
    userAgent: host?.userAgent ?? browserAgent,
    viewport: { width, height },
    deviceScaleFactor: sharpness,
    baseURL: address,
    locale: 'en-US',
  });
  await context.addInitScript(rememberConnections);
  for (const standIn of [...(host?.standIns ?? []), ...standIns]) await standIn(context);
  const page = await context.newPage();
  let line: CDPSession | undefined;
  const sessionFrame = () => (equipment.host === 'ios' ? page.mainFrame() : page.frame('rc-frame')!);

  async function mediaSoFar() {
    const sums = await Promise.all(
      page
        .frames()
        .map((frame) => frame.evaluate(received).catch(() => ({ frames: 0, energy: 0, standstill: 0 }))),
    );
    return {
      frames: sums.reduce((sum, { frames }) => sum + frames, 0),
      energy: sums.reduce((sum, { energy }) => sum + energy, 0),
      /** In ms; each counts once the picture moves again. */
      standstill: sums.reduce((sum, { standstill }) => sum + standstill, 0),
    };
  }

  /** Resolves once this much more arrived than had before. */
  async function arrives(kind: 'frames' | 'energy', more: number, timeout: number) {
    const before = (await mediaSoFar())[kind];
    const end = Date.now() + timeout;
    while (Date.now() < end) {
      const now = (await mediaSoFar())[kind];
      // Connections that were replaced take their sums with them.
      if (now >= before + more || (now < before && now >= more)) return;
      await pause(100);
    }
    throw new Error(`No ${kind === 'frames' ? 'moving picture' : 'sound'} arrived within ${timeout} ms.`);
  }

  /** What every frame shows that shows anything. */
  async function readScreens() {
    const screens = await Promise.all(
      page.frames().map(async (frame) => {
        const screen = await frame.locator('body').ariaSnapshot({ timeout: 2000 }).catch(String);
        return screen && `${frame.url()}\n${screen.slice(0, 1500)}`;
      }),
    );
    return screens.filter(Boolean).join('\n');
  }

  return {
    page,
    wearsGlasses: Boolean(model),
    /** Opens a route as this person's program writes it. */
    visit: (path: string) => page.goto((host?.routePrefix ?? '') + path),
    widgets: page.frameLocator('iframe[name="rc-frame"]'),
    seesMovingPicture: (timeout = 30_000) => arrives('frames', 10, timeout),
    hearsTone: (timeout = 30_000) => arrives('energy', 0.0005, timeout),
    mediaSoFar,
    videoRate: () => sessionFrame().evaluate(aimedRate),
    sendsSound: () => sessionFrame().evaluate(sendsSound),
    /** No more than so many bits a second arrive. It reaches only calls that began with some limit. */
    async limitLine(bitsPerSecond: number) {
      line ??= await context.newCDPSession(page);
      await line.send('Network.enable');
      await line.send('Network.emulateNetworkConditions', {
        offline: false,
        latency: 0,
        uploadThroughput: -1,
        downloadThroughput: bitsPerSecond / 8,
        packetQueueLength: 50,
      });
    },
    async leave() {
      const outcome = TestRunner.getCurrentTest()?.result;
      // Where a failed story stood. The end of the log, which is often all that is kept, shows it with the error.
      if (outcome?.state === 'fail')
        outcome.errors?.unshift({ name: 'On the screen', message: await readScreens() });
      await browser.close();
    },
  };
}

export type Person = Awaited<ReturnType<typeof person>>;
export type { Page };
