import { useShell } from '../../core/useShell.ts';

/** The exports are links to the server, which the phone apps have no window for. */
export function useExports() {
  const { platform, storage } = useShell();
  return {
    isOffered: platform.desktopApp || !(platform.androidApp || platform.iOSApp),
    addressOf: (path: string) => `${storage.data.credentials.hostname}/api/callControl/${path}`,
  };
}
