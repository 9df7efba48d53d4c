import type { Line } from '../../shared/line.ts';
import type { Services } from '../../shared/services.ts';
import type { App } from './app.ts';
import type { Auth } from './auth/auth.ts';
import type { RcMessenger } from './bridge/rcMessenger.ts';
import type { Broadcasts } from './broadcasts.ts';
import type { CallControl } from './call/callControl.ts';
import type { SessionControl } from './call/sessionControl.ts';
import type { Features } from './catalogue/featureService.ts';
import type { Pages } from './catalogue/pages.ts';
import type { Places } from './catalogue/places.ts';
import type { Connection } from './connection.ts';
import type { DetectDevices } from './devices/detectDevices.ts';
import type { DeviceSettings } from './devices/deviceSettings.ts';
import type { FacingMode } from './devices/facingMode.ts';
import type { Sound } from './devices/sound.ts';
import type { QOSProvider } from './devices/speedTest.ts';
import type { FileService } from './files/fileService.ts';
import type { Host } from './host/host.ts';
import type { Intent } from './links/intent.ts';
import type { LinkService } from './links/linkService.ts';
import type { Dialogs } from './overlays/dialogs.ts';
import type { Loader } from './overlays/loader.ts';
import type { Panels } from './overlays/panels.ts';
import type { Toast } from './overlays/toast.ts';
import type { Platform } from './platform.ts';
import type { Logger } from './reports/logger.ts';
import type { Report } from './reports/report.ts';
import type { Router } from './router/router.ts';
import type { Http } from './server/http.ts';
import type { Socket } from './server/socket.ts';
import type { PageRecords } from './start/pageRecords.ts';
import type { ShellBookmarks } from './storage/bookmarks.ts';
import type { ShellKeptWork } from './storage/keptWork.ts';
import type { Storage } from './storage/storage.ts';
import type { Texts } from './texts/texts.ts';
import type { LateCode } from './update/lateCode.ts';
import type { VersionControl } from './update/versionControl.ts';

/** The core, which every feature may use. It holds nothing of a feature. */
export interface Shell {
  page: PageRecords;
  host: Host;
  platform: Platform;
  storage: Storage;
  app: App;
  texts: Texts;
  router: Router;
  http: Http;
  logger: Logger;
  toast: Toast;
  sound: Sound;
  loader: Loader;
  dialogs: Dialogs;
  auth: Auth;
  keptWork: ShellKeptWork;
  bookmarks: ShellBookmarks;
  socket: Socket;
  line: Line;
  connection: Connection;
  rcMessenger: RcMessenger;
  feature: Features;
  intent: Intent;
  linkService: LinkService;
  callControl: CallControl;
  sessionControl: SessionControl;
  detectDevices: DetectDevices;
  facingMode: FacingMode;
  deviceSettings: DeviceSettings;
  qosProvider: QOSProvider;
  versionControl: VersionControl;
  lateCode: LateCode;
  report: Report;
  panels: Panels;
  fileService: FileService;
  broadcasts: Broadcasts;
  pages: Pages;
  places: Places;
  /** A feature's service, asked for by the function that makes it. */
  service: Services<Shell>;
  ofSignIn(): SignInShell;
}

/**
 * The core for the present sign-in alone. Whatever a person begins and their screen doesn't wait for is done with it: once
 * they are signed out, nothing of it is sent, said or asked any more.
 */
export interface SignInShell extends Shell {
  /** Ends with the sign-in. */
  life: AbortSignal;
  /** A service that each sign-in has anew. */
  own: Services<SignInShell>;
}
