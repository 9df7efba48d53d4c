import { arPlugin } from './arPlugin.ts';
import { audioRoute } from './audioRoute.ts';
import { busyCamera } from './busyCamera.ts';
import { cameraSides } from './cameraSides.ts';
import { codeUpdate } from './codeUpdate.ts';
import { desktopCapture } from './desktopCapture.ts';
import { desktopDisk } from './desktopDisk.ts';
import { desktopProgram } from './desktopProgram.ts';
import { flashlightPlugin, trackWithTorch } from './flashlight.ts';
import { iosMedia } from './iosMedia.ts';
import { nativeSocket } from './nativeSocket.ts';
import { olderSafari } from './olderSafari.ts';
import { oneCamera } from './oneCamera.ts';
import { permissionPlugins } from './permissions.ts';
import { androidPhone, iPhone, phoneApp } from './phoneApp.ts';
import { phoneFiles } from './phoneFiles.ts';
import { photoCamera } from './photoCamera.ts';
import { pushService } from './pushService.ts';
import { safari } from './safari.ts';
import { screenLock } from './screenLock.ts';
import { soundPlugin } from './soundPlugin.ts';
import type { StandIn } from './standIn.ts';
import { telephone } from './telephone.ts';

interface Host {
  userAgent: string;
  /** The phone apps keep the route behind "#!". */
  routePrefix: string;
  cameras: number;
  /** In this order: the first makes the places where the others go. */
  standIns: StandIn[];
}

const onEveryPhone = [
  phoneApp,
  codeUpdate,
  phoneFiles,
  photoCamera,
  cameraSides,
  oneCamera,
  screenLock,
  nativeSocket,
  pushService,
  telephone,
];

/** The programs that the client runs in. A further plugin is a file in this folder and its name here. */
export const hosts = {
  ios: {
    userAgent:
      'Mozilla/5.0 (iPhone; CPU iPhone OS 16_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148 NoxaIOSApp',
    routePrefix: '/#!',
    cameras: 3,
    standIns: [
      ...onEveryPhone,
      olderSafari,
      iPhone,
      iosMedia,
      soundPlugin,
      audioRoute,
      arPlugin,
      flashlightPlugin,
    ],
  },
  android: {
    userAgent:
      'Mozilla/5.0 (Linux; Android 14; Phone; wv) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/156.0.0.0 Mobile Safari/537.36 NoxaAndroidApp',
    routePrefix: '/#!',
    cameras: 3,
    standIns: [...onEveryPhone, androidPhone, permissionPlugins, trackWithTorch, busyCamera],
  },
  desktop: {
    userAgent:
      'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/156.0.0.0 Electron/40.0.0 Safari/537.36',
    routePrefix: '',
    cameras: 1,
    standIns: [desktopProgram, desktopCapture, desktopDisk],
  },
  safari: {
    userAgent:
      'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/16.6 Safari/605.1.15',
    routePrefix: '',
    cameras: 1,
    standIns: [olderSafari, safari],
  },
} satisfies Record<string, Host>;

export type HostName = keyof typeof hosts;
