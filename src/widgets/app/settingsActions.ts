/*
 * Listens to the shell's messages and passes what they bring to the store as plain `type` and
 * `payload` objects. The fields of a hand-over are matched to their actions by the table
 * `HANDED_OVER`, which `take` walks for three different messages. A hand-over with a host also
 * sets the platform's address and starts loading a language, which reaches the store only after
 * its texts. The returned creators serve the screens, and some handlers use them too. Subscribing
 * happens on creation, so calling the function twice for one bridge would double the dispatches.
 */
import type { AvailableDevices, CommunicationData, MediaConstraintsUpdate } from '../../protocol/bridge.ts';
import type { ShellBridge } from './bridge.ts';
import type { PlatformService } from './platform.ts';
import type { MediaPreferences, Settings } from './settingsSlice.ts';
import type { AsyncAction, WidgetsStore } from './store.ts';
import type { TranslationService } from './translations.ts';

/**
 * Only `dispatch` is needed of the store: nothing here reads state, so what to keep or merge is
 * left to the reducers.
 */
interface Needs {
  shellBridge: ShellBridge;
  widgetsStore: Pick<WidgetsStore, 'dispatch'>;
  translationService: Pick<TranslationService, 'dynamicallyImportTranslations' | 'getLanguage'>;
  platformService: Pick<PlatformService, 'setUrl'>;
  frame?: Window;
}

/**
 * The user's choice alone, without the other fields of `AvailableDevices`.
 */
type SelectedDevices = Pick<AvailableDevices, 'selectedCamera' | 'selectedMicrophone' | 'selectedOutput'>;

/** The hand-over's fields that become settings, and the action that brings each. */
const HANDED_OVER = {
  fsInformation: 'SETTINGS/SETTINGS_FS_INFORMATION',
  token: 'SETTINGS/SETTINGS_TOKEN',
  host: 'SETTINGS/SETTINGS_HOST',
  serviceID: 'SETTINGS/SETTINGS_SERVICE_ID',
  servicePassword: 'SETTINGS/SETTINGS_SERVICE_PASSWORD',
  appName: 'SETTINGS/SETTINGS_SERVICE_APPNAME',
  remoteService: 'SETTINGS/SETTINGS_SERVICE_REMOTE_SERVICE',
  recording: 'SETTINGS/SETTINGS_SERVICE_RECORDING',
  monitoring: 'SETTINGS/SETTINGS_SERVICE_MONITORING',
  serviceToken: 'SETTINGS/SETTINGS_SERVICE_TOKEN',
  theme: 'SETTINGS/SETTINGS_THEME',
} as const satisfies Partial<Record<keyof CommunicationData, string>>;

/** Objects of the native hosts, which features look for on their own window. */
const HOST_OBJECTS = ['cordova', 'plugins', 'nodeRequire'] as const;

/** Follows the settings that the shell sends, and gives the actions with which screens change them. */
export function createSettingsActions({
  shellBridge,
  widgetsStore: { dispatch },
  translationService,
  platformService,
  frame = window,
}: Needs) {
  /** The store learns of the language when its texts are there. */
  const loadLanguage =
    (code: string, options?: { fallback: boolean }): AsyncAction<Promise<void>> =>
    async (dispatch) => {
      // The order matters: screens that react to the new language need its texts. A rejected
      // import skips the dispatch and goes on to the caller, which decides whether to report it.
      await translationService.dynamicallyImportTranslations(code, options);
      dispatch({
        type: 'SETTINGS/SETTINGS_LANGUAGE',
        payload: { language: translationService.getLanguage() },
      });
    };

  /** An absent or empty field changes nothing: later records only add. */
  const take = (data: Partial<CommunicationData>) => {
    // Runs in the order of the table, from `fsInformation` to `theme`. A new field needs only a
    // line there, provided its reducer expects a payload under the same name.
    for (const [field, type] of Object.entries(HANDED_OVER)) {
      // `Object.entries` gives its keys as plain strings, so the cast restores the names that
      // `data` can be read with.
      const value = data[field as keyof typeof HANDED_OVER];
      if (value) dispatch({ type, payload: { [field]: value } });
    }
  };

  // The payload goes on whole; fields missing from it are for the reducer to fill from the current
  // state.
  shellBridge.on<MediaConstraintsUpdate>('settings:media-constraints', (payload) => {
    dispatch({ type: 'SETTINGS/SETTINGS_MEDIA_CONSTRAINTS', payload });
  });
  shellBridge.on('settings:media-codecs', (payload) => {
    dispatch({ type: 'SETTINGS/SETTINGS_MEDIA_CODECS', payload });
  });
  // Takes the same creator as the screens, so preferences from the shell and from the user are
  // merged alike. The creator is defined below, but is looked up only when a message arrives.
  shellBridge.on<{ preferences: Partial<MediaPreferences> }>(
    'settings:media-preferences',
    ({ preferences }) => {
      dispatch(settingsActions.saveMediaPreferences(preferences));
    },
  );
  shellBridge.on('settings:file-config', ({ fileConfig }) => {
    dispatch({ type: 'SETTINGS/SETTINGS_FILE_CONFIG', payload: { fileConfig } });
  });
  shellBridge.on('settings:service-information', take);
  shellBridge.on('communication:theme-changed', take);
  shellBridge.on<Partial<CommunicationData>>('communication:data', (data) => {
    // Each object is copied to the window only if it was sent, and before the dispatches, so that
    // code they trigger can already use it.
    for (const name of HOST_OBJECTS) if (data[name]) Object.assign(frame, { [name]: data[name] });
    take(data);
    // Without a host there is no address to set. Stopping here also keeps a later partial record
    // from resetting the language to `en`.
    if (!data.host) return;
    platformService.setUrl(data.host);
    // Without any language the app would never open.
    dispatch(loadLanguage(data.language || 'en', { fallback: true })).catch(console.error);
  });
  // Uploads would go on under the former user's token.
  shellBridge.on('auth:reset', () => {
    // Bypasses `take`, which would drop the null. The other settings, among them the host, stay
    // for the next sign-in.
    dispatch({ type: 'SETTINGS/SETTINGS_TOKEN', payload: { token: null } });
  });
  shellBridge.on('communication:updatelanguage', ({ language }) => {
    // A language without texts leaves the current one.
    dispatch(loadLanguage(language)).catch(() => {});
  });

  const settingsActions = {
    loadLanguage,
    // Fields that are left out keep their values: `{ isVideoMuted: false }` turns the camera on
    // and does not touch the microphone.
    saveMediaPreferences: (preferences: Partial<MediaPreferences>) => ({
      type: 'SETTINGS/SETTINGS_MEDIA_PREFERENCES',
      payload: preferences,
    }),
    resetMediaPreferences: () => ({ type: 'SETTINGS/SETTINGS_RESET_MEDIA_PREFERENCES' }),
    /** The shell answers with `settings:media-constraints`. */
    refreshDevices: (): AsyncAction => () => shellBridge.send('settings:refreshDevices', {}),
    // Tells the shell and updates the store in the same step, so screens show the choice before
    // any answer arrives.
    saveDevices:
      (devices: SelectedDevices): AsyncAction =>
      (dispatch) => {
        shellBridge.send('settings:saveDevices', devices);
        dispatch(settingsActions.changeSelectedDevices(devices));
      },
    // Changes the store alone. Use `saveDevices` when the shell has to learn of the choice as
    // well.
    changeSelectedDevices: (devices: SelectedDevices) => ({
      type: 'SETTINGS/CHANGE_SELECTED_DEVICES',
      payload: devices,
    }),
    updateDeviceCapabilities: (capabilities: Partial<Settings['deviceCapabilities']>) => ({
      type: 'SETTINGS/SETTINGS_DEVICE_CAPABILITIES',
      payload: capabilities,
    }),
    // Marks the media server's data as outdated without removing them; the next hand-over that
    // contains `fsInformation` makes them valid again.
    invalidateMediaServerInformation: () => ({ type: 'SETTINGS/INVALIDATE_MEDIA_SERVER_INFORMATION' }),
  };
  return settingsActions;
}

export type SettingsActions = ReturnType<typeof createSettingsActions>;
