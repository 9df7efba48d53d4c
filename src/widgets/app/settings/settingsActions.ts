/*
 * Turns messages from the shell into settings in the store, and offers action creators through
 * which screens change the same settings. Creating the actions also subscribes to the bridge, so
 * one call per store is enough. Most messages become a single dispatch; the communication data
 * pass through `take`, which dispatches once for each filled field, and then may set the
 * platform's address and start a language load. A sign-out clears only the token. Device changes
 * go both ways: to the shell as a message and to the store as an action.
 */
import type { CommunicationData, MediaPreferences, SelectedDevices } from '../../../protocol/bridge.ts';
import type { ShellBridge } from '../bridge.ts';
import type { PlatformService } from '../platform.ts';
import type { AsyncAction, WidgetsStore } from '../store/store.ts';
import type { TranslationService } from '../translations.ts';
import { settingsSlice, type Settings } from './settingsSlice.ts';

/**
 * The picks keep each dependency down to what is called here, so a test can pass a stub with a
 * single method. `frame` is the window that receives the native hosts' objects.
 */
interface Needs {
  shellBridge: ShellBridge;
  widgetsStore: Pick<WidgetsStore, 'dispatch'>;
  translationService: Pick<TranslationService, 'dynamicallyImportTranslations' | 'getLanguage'>;
  platformService: Pick<PlatformService, 'setUrl'>;
  frame?: Window;
}

const { action } = settingsSlice;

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
      // If the import fails, the dispatch below is not reached and the store keeps its language.
      // The code is read back from the service because, with a fallback, the language loaded may
      // differ from the one asked for.
      await translationService.dynamicallyImportTranslations(code, options);
      dispatch(action('SETTINGS/SETTINGS_LANGUAGE', { language: translationService.getLanguage() }));
    };

  /** An absent or empty field changes nothing: later records only add. */
  const take = (data: Partial<CommunicationData>) => {
    // Each filled field gets its own dispatch, so a full record leads to eleven, and subscribers
    // can see the states in between.
    const { fsInformation, token, host, serviceID, servicePassword, serviceToken } = data;
    const { appName, remoteService, recording, monitoring, theme } = data;
    // The reducer also marks the information as valid, so sending the same data again revives them
    // after an invalidation.
    if (fsInformation) dispatch(action('SETTINGS/SETTINGS_FS_INFORMATION', { fsInformation }));
    if (token) dispatch(action('SETTINGS/SETTINGS_TOKEN', { token }));
    if (host) dispatch(action('SETTINGS/SETTINGS_HOST', { host }));
    if (serviceID) dispatch(action('SETTINGS/SETTINGS_SERVICE_ID', { serviceID }));
    if (servicePassword) dispatch(action('SETTINGS/SETTINGS_SERVICE_PASSWORD', { servicePassword }));
    if (appName) dispatch(action('SETTINGS/SETTINGS_SERVICE_APPNAME', { appName }));
    if (remoteService) dispatch(action('SETTINGS/SETTINGS_SERVICE_REMOTE_SERVICE', { remoteService }));
    if (recording) dispatch(action('SETTINGS/SETTINGS_SERVICE_RECORDING', { recording }));
    if (monitoring) dispatch(action('SETTINGS/SETTINGS_SERVICE_MONITORING', { monitoring }));
    if (serviceToken) dispatch(action('SETTINGS/SETTINGS_SERVICE_TOKEN', { serviceToken }));
    if (theme) dispatch(action('SETTINGS/SETTINGS_THEME', { theme }));
  };

  shellBridge.on('settings:media-constraints', (payload) => {
    dispatch(action('SETTINGS/SETTINGS_MEDIA_CONSTRAINTS', payload));
  });
  shellBridge.on('settings:media-codecs', (payload) => {
    dispatch(action('SETTINGS/SETTINGS_MEDIA_CODECS', payload));
  });
  // `settingsActions` is declared further down. That works because the handler reads it only when
  // a message comes, after this function has finished.
  shellBridge.on('settings:media-preferences', ({ preferences }) => {
    dispatch(settingsActions.saveMediaPreferences(preferences));
  });
  shellBridge.on('settings:file-config', ({ fileConfig }) => {
    dispatch(action('SETTINGS/SETTINGS_FILE_CONFIG', { fileConfig }));
  });
  shellBridge.on('settings:service-information', take);
  shellBridge.on('communication:theme-changed', take);
  shellBridge.on('communication:data', (data) => {
    // Comes before `take`, so that whatever reacts to the new settings already finds the host
    // objects on the window. Absent ones leave the window as it is.
    for (const name of HOST_OBJECTS) if (data[name]) Object.assign(frame, { [name]: data[name] });
    take(data);
    // Partial records end here. Otherwise one without a language would load `en` over the language
    // in use.
    if (!data.host) return;
    platformService.setUrl(data.host);
    // Without any language the app would never open.
    dispatch(loadLanguage(data.language || 'en', { fallback: true })).catch(console.error);
  });
  // Uploads would go on under the former user's token.
  shellBridge.on('auth:reset', () => {
    // Dispatched directly, because `take` skips empty values and could not bring the null.
    dispatch(action('SETTINGS/SETTINGS_TOKEN', { token: null }));
  });
  shellBridge.on('communication:updatelanguage', ({ language }) => {
    // A language without texts leaves the current one.
    dispatch(loadLanguage(language)).catch(() => {});
  });

  const settingsActions = {
    loadLanguage,
    saveMediaPreferences: (preferences: Partial<MediaPreferences>) =>
      action('SETTINGS/SETTINGS_MEDIA_PREFERENCES', preferences),
    resetMediaPreferences: () => action('SETTINGS/SETTINGS_RESET_MEDIA_PREFERENCES'),
    /** The shell answers with `settings:media-constraints`. */
    refreshDevices: (): AsyncAction => () => shellBridge.send('settings:refreshDevices', {}),
    saveDevices:
      (devices: SelectedDevices): AsyncAction =>
      (dispatch) => {
        // The store follows at once and does not wait for an answer from the shell.
        shellBridge.send('settings:saveDevices', devices);
        dispatch(settingsActions.changeSelectedDevices(devices));
      },
    // All three choices are replaced together: one that is left out becomes undefined in the
    // store, so pass the unchanged ones too.
    changeSelectedDevices: (devices: SelectedDevices) => action('SETTINGS/CHANGE_SELECTED_DEVICES', devices),
    updateDeviceCapabilities: (capabilities: Partial<Settings['deviceCapabilities']>) =>
      action('SETTINGS/SETTINGS_DEVICE_CAPABILITIES', capabilities),
    invalidateMediaServerInformation: () => action('SETTINGS/INVALIDATE_MEDIA_SERVER_INFORMATION'),
  };
  return settingsActions;
}

export type SettingsActions = ReturnType<typeof createSettingsActions>;
