import { createContext, useContext } from 'react';
import { useSelector } from 'react-redux';

import type { MediaStreamService } from '../../media/streams.ts';
import type { KeyFocus } from '../../ui/keyFocus.ts';
import { useValue } from '../../ui/useValue.ts';
import type { ConferenceService } from '../features/conference/conference.ts';
import type { Joining } from '../features/sessions/joining.ts';
import type { ServiceSessions } from '../features/sessions/serviceSessions.ts';
import type { ShellBridge } from './bridge.ts';
import type { CreateLogger } from './logger.ts';
import type { PlatformService } from './platform.ts';
import type { RestClient } from './restClient.ts';
import type { FrameRouter } from './router.ts';
import type { SettingsActions } from './settingsActions.ts';
import type { SocketService } from './socketService.ts';
import type { WidgetsState, WidgetsStore } from './store.ts';
import type { TextTable, TranslationService } from './translations.ts';
import type { UserActions } from './userActions.ts';

/** The services of the widgets app, made in `widgets/start.ts`. */
export interface Widgets {
  shellBridge: ShellBridge;
  platformService: PlatformService;
  restClient: RestClient;
  createLogger: CreateLogger;
  translationService: TranslationService;
  widgetsStore: WidgetsStore;
  settingsActions: SettingsActions;
  userActions: UserActions;
  socketService: SocketService;
  mediaStreams: MediaStreamService;
  conference: ConferenceService;
  serviceSessions: ServiceSessions;
  joining: Joining;
  router: FrameRouter;
  /** Walks through the controls with the keys of smart glasses. */
  vuzixFocusNavigator: KeyFocus;
}

export const WidgetsContext = createContext<Widgets | null>(null);

/** A screen's way to the services. */
export function useWidgets(): Widgets {
  const widgets = useContext(WidgetsContext);
  if (!widgets) throw new Error('A screen of the widgets app stands outside its WidgetsContext.');
  return widgets;
}

/** The current language's texts: `t('join.title')`, `t(key, { '${0}': name })`. */
export function useTexts(): TextTable {
  return useValue(useWidgets().translationService.texts);
}

/** What a screen reads of the store; it draws again when that changes. */
export const useWidgetsState = useSelector.withTypes<WidgetsState>();

/** The conference is dark whatever the person chose: nothing may outshine its picture. */
export function useIsDark(): boolean {
  const path = useValue(useWidgets().router.path);
  const theme = useWidgetsState(({ settings }) => settings.theme);
  return theme === 'dark' || path.startsWith('/conference');
}
