import { pause } from '../../../shared/pause.ts';
import type { Permissions } from './host.ts';

type Ask<Names> = (
  names: Names,
  done: (answer: { hasPermission: boolean }) => void,
  failed: () => void,
) => void;

/** No call can do without them, and the device's settings offer both. */
const MANDATORY = ['RECORD_AUDIO', 'CAMERA'] as const;

/** Permissions that Android gives or refuses by itself. They may be missing, since nobody could grant them. */
const OPTIONAL = [
  'ACCESS_NETWORK_STATE',
  'ACCESS_WIFI_STATE',
  'WAKE_LOCK',
  'INTERNET',
  'MODIFY_AUDIO_SETTINGS',
  'BLUETOOTH',
] as const;

/** From this version on Android refuses the permissions for storage to every app, without a question. */
const WITHOUT_STORAGE = 13;
const STORAGE = ['READ_EXTERNAL_STORAGE', 'WRITE_EXTERNAL_STORAGE'] as const;

type Name = (typeof MANDATORY | typeof OPTIONAL | typeof STORAGE)[number];

const LONGEST_LOOK = 3000;
/** The person needs time to answer. */
const LONGEST_QUESTION = 60_000;

/** No event tells of a plugin that loads after the host is ready. */
const LOOK_AGAIN = 250;
const MOST_LOOKS = 20;

export interface PermissionPlugins {
  permissions?: Partial<Record<Name, string>> & {
    checkPermission: Ask<string | string[]>;
    requestPermissions: Ask<string[]>;
  };
  settings?: { open(page: string, done: () => void, failed: (error: unknown) => void): void };
}

/** The Android app's permissions. The person is asked once; after that only the device's settings can help. */
export function phonePermissions(
  plugins: PermissionPlugins,
  androidVersion?: string,
): Permissions | undefined {
  const plugin = plugins.permissions;
  if (!plugin) return undefined;
  const defined = (names: readonly Name[]) => names.flatMap((name) => plugin[name] ?? []);
  const mandatory = defined(MANDATORY);
  const hasStorage = parseInt(androidVersion ?? '') < WITHOUT_STORAGE;
  let asked: Promise<void> | undefined;

  /** A silent plugin must not hold up the start: camera and microphone ask once more when they are opened. */
  const answerOf = <Names>(ask: Ask<Names>, names: Names, patience = LONGEST_LOOK) =>
    new Promise<boolean | undefined>((resolve) => {
      setTimeout(resolve, patience, undefined);
      ask.call(
        plugin,
        names,
        ({ hasPermission }) => resolve(hasPermission),
        () => resolve(false),
      );
    });

  const request = async () => {
    const all = [...mandatory, ...defined(OPTIONAL), ...defined(hasStorage ? STORAGE : [])];
    console.info(`Permission-Control: Requesting permissions ${all.join()}`);
    const areThere = await answerOf(plugin.checkPermission, all);
    if (areThere) return;
    // A silent plugin may only be slow, and nothing else asks the person: so it is asked, but with less time.
    const patience = areThere === undefined ? LONGEST_LOOK : LONGEST_QUESTION;
    if ((await answerOf(plugin.requestPermissions, all, patience)) === false)
      console.warn('Permission-Control: Some permissions are missing.');
  };

  return {
    async areGranted() {
      await (asked ??= request());
      const need = async (name: string) => {
        if ((await answerOf(plugin.checkPermission, name)) === false) throw new Error(`${name} is refused.`);
      };
      // The first refusal decides, however long the plugin is silent about the others.
      return Promise.all(mandatory.map(need)).then(
        () => true,
        () => false,
      );
    },
    async openSettings() {
      if (!plugins.settings)
        console.warn('Permission-Control: Waiting for native-settings plugin to be loaded.');
      for (let looks = 0; !plugins.settings && looks < MOST_LOOKS; looks++) await pause(LOOK_AGAIN);
      const fail = (error?: unknown) =>
        console.error('Permission-Control: Failed to open native-settings.', error);
      if (plugins.settings) plugins.settings.open('application_details', () => {}, fail);
      else fail();
    },
  };
}
