import type { Bookmarks } from '../../protocol/bridge.ts';
import { createLine, type Line } from '../../shared/line.ts';
import { services, type Services } from '../../shared/services.ts';
import { createKeyFocus, type KeyFocus } from '../../ui/keyFocus.ts';
import { createFrameRouter, type FrameRouter } from './addresses/router.ts';
import { createShellBridge, type ShellBridge } from './bridge.ts';
import { createKeptWork, type WidgetsKeptWork } from './keptWork.ts';
import { createLogging, type CreateLogger } from './logger.ts';
import { createPlatformService, type PlatformService } from './platform.ts';
import { freeConnections } from './server/deadConnections.ts';
import { createRestClient, type RestClient } from './server/restClient.ts';
import { createSocketService, type SocketService } from './server/socketService.ts';
import { createSettingsActions, type SettingsActions } from './settings/settingsActions.ts';
import type { Slice } from './store/slice.ts';
import { createWidgetsStore, type WidgetsStore } from './store/store.ts';
import { createTranslationService, type TranslationService } from './translations.ts';
import { createUserActions, type UserActions } from './user/userActions.ts';

/** The core of the widgets app. It holds nothing of a feature. */
export interface Widgets {
  /** The window that the shell embeds. */
  frame: Window;
  router: FrameRouter;
  shellBridge: ShellBridge;
  platformService: PlatformService;
  translationService: TranslationService;
  widgetsStore: WidgetsStore;
  keptWork: WidgetsKeptWork;
  bookmarks: Bookmarks;
  restClient: RestClient;
  createLogger: CreateLogger;
  settingsActions: SettingsActions;
  userActions: UserActions;
  socketService: SocketService;
  line: Line;
  /** Walks through the controls with the keys of smart glasses. */
  vuzixFocusNavigator: KeyFocus;
  /** A feature's service, made when it is first asked for: `service(createConference)`. */
  service: Services<Widgets>;
}

export function createWidgets(slices: Slice[], frame: Window = window): Widgets {
  const shellBridge = createShellBridge(frame);
  let bookmarks: Bookmarks | undefined;
  shellBridge.on('communication:data', (data) => (bookmarks = data.bookmarks ?? bookmarks));
  const router = createFrameRouter(frame, shellBridge);
  const platformService = createPlatformService();
  const translationService = createTranslationService();
  const widgetsStore = createWidgetsStore(slices);

  // The order counts: services hear the hand-over in the order they are made, and the user's first request needs the
  // REST client's token.
  const restClient = createRestClient(shellBridge);
  const createLogger = createLogging({
    ...platformService.configuration.general,
    upload: (logs) => restClient.call('POST /api/logging/log', { body: { logs } }),
  });
  const settingsActions = createSettingsActions({
    shellBridge,
    widgetsStore,
    translationService,
    platformService,
    frame,
  });
  const userActions = createUserActions({
    platformService,
    shellBridge,
    restClient,
    widgetsStore,
    settingsActions,
    logger: createLogger('UserActions'),
  });

  const socketService = createSocketService({ shellBridge, widgetsStore, frame });

  const widgets: Widgets = {
    frame,
    router,
    shellBridge,
    platformService,
    translationService,
    widgetsStore,
    keptWork: createKeptWork(shellBridge, widgetsStore),
    bookmarks: {
      find: (list) => structuredClone(bookmarks?.find(list)),
      keep: (list, changes) => bookmarks?.keep(list, changes),
    },
    restClient,
    createLogger,
    settingsActions,
    userActions,
    socketService,
    line: createLine({
      inherited: (act) => shellBridge.on('communication:data', ({ socket }) => socket?.connected && act()),
      registered: (act) => shellBridge.on('register', act),
      disconnected: (act) => socketService.on('disconnect', act),
      frame,
    }),
    vuzixFocusNavigator: createKeyFocus({
      isActive: () => platformService.isVuzix() && !platformService.isHmt1(),
    }),
    service: services(() => widgets),
  };
  freeConnections(shellBridge, socketService);
  return widgets;
}
