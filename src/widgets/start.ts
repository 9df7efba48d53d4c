/**
 * The widgets app starts here: the screens that the shell shows in its frame. This file makes every service once and
 * puts them together; screens reach them through `useWidgets()`. Add a feature with its slice (`app/store.ts`), its
 * routes (`app/routes.ts`) and, where it hears the shell or the server before its screen is open, its service here.
 */
import './app/styles.css';
import { createMediaStreamService } from '../media/streams.ts';
import { createKeyFocus } from '../ui/keyFocus.ts';
import { draw } from './app/App.tsx';
import { createShellBridge } from './app/bridge.ts';
import { createLogging } from './app/logger.ts';
import { startOfflineCache } from './app/offlineCache.ts';
import { createPlatformService } from './app/platform.ts';
import { createRestClient } from './app/restClient.ts';
import { createFrameRouter } from './app/router.ts';
import { preloadScreen, routes } from './app/routes.ts';
import { createSettingsActions } from './app/settingsActions.ts';
import { createSocketService } from './app/socketService.ts';
import { createWidgetsStore } from './app/store.ts';
import { createTranslationService } from './app/translations.ts';
import { createUserActions } from './app/userActions.ts';
import { createConference } from './features/conference/conference.ts';
import { createJoining } from './features/sessions/joining.ts';
import { createServiceSessions } from './features/sessions/serviceSessions.ts';

const router = createFrameRouter();
preloadScreen(routes, router.path.get());

const shellBridge = createShellBridge();
shellBridge.on('route', router.go);
const platformService = createPlatformService();
const translationService = createTranslationService();
const widgetsStore = createWidgetsStore();

// The order counts: services hear the hand-over in the order they are made, and the user's first request needs the
// REST client's token.
const restClient = createRestClient(shellBridge);
const createLogger = createLogging({
  ...platformService.configuration.general,
  upload: (logs) => restClient.post('logging/log', { logs }),
});
const settingsActions = createSettingsActions({
  shellBridge,
  widgetsStore,
  translationService,
  platformService,
});
const userActions = createUserActions({
  shellBridge,
  restClient,
  widgetsStore,
  settingsActions,
  logger: createLogger('UserActions'),
});
const socketService = createSocketService({ shellBridge, widgetsStore });
const mediaStreams = createMediaStreamService({
  onScreenShareEnded: (type) =>
    conference.sendConferenceAction({ name: 'mute_session', params: { type }, destination: 'me' }),
});
const conference = createConference({
  shellBridge,
  socketService,
  widgetsStore,
  settingsActions,
  mediaStreams,
});
const serviceSessions = createServiceSessions({ socketService, restClient, widgetsStore });
const joining = createJoining({
  restClient,
  socketService,
  shellBridge,
  conference,
  widgetsStore,
  settingsActions,
  userActions,
  platformService,
  logger: createLogger('Join'),
});

const vuzixFocusNavigator = createKeyFocus({
  isActive: () => platformService.isVuzix() && !platformService.isHmt1(),
});
vuzixFocusNavigator.start();
startOfflineCache(platformService, createLogger('Offline Cache'));

draw(
  {
    shellBridge,
    platformService,
    restClient,
    createLogger,
    translationService,
    widgetsStore,
    settingsActions,
    userActions,
    socketService,
    mediaStreams,
    conference,
    serviceSessions,
    joining,
    router,
    vuzixFocusNavigator,
  },
  document.querySelector('.react-root')!,
);
