import { saveByLink } from '../../../shared/links/saveByLink.ts';
import type { App } from '../app.ts';
import type { Host } from '../host/host.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Platform } from '../platform.ts';
import type { Storage } from '../storage/storage.ts';
import type { Texts } from '../texts/texts.ts';
import { nameOnDevice } from './nameOnDevice.ts';

export interface SavingNeeds {
  app: Pick<App, 'state'>;
  host: Pick<Host, 'files' | 'shareFile'>;
  platform: Pick<Platform, 'androidApp'>;
  storage: Pick<Storage, 'data'>;
  texts: Pick<Texts, 't'>;
  toast: Pick<Toast, 'show'>;
}

/** Puts a file on the device. The Android app shares it when asked, the iOS app has no other way. */
export async function saveFile(content: Blob, name: string, share: boolean, needs: SavingNeeds) {
  const { app, host, platform, storage, texts, toast } = needs;
  const { files, shareFile } = host;
  if (!files || !shareFile) return saveByLink(content, name);

  const storedName = nameOnDevice(name);
  if (platform.androidApp && !share) {
    const address = await files.write('downloads', storedName, content);
    // The phone itself says nothing of it.
    const stored = address.slice(address.lastIndexOf('/') + 1);
    toast.show({ text: texts.t('general.label.savedWork', { name: stored }), type: 'success' });
    return;
  }

  const { sharedCopy } = storage.data;
  if (sharedCopy) await files.remove(sharedCopy).catch(() => {});
  const address = await files.write(platform.androidApp ? 'cache' : 'temporary', storedName, content);
  if (platform.androidApp) storage.data.sharedCopy = address;
  app.state.inIntent = true;
  try {
    await shareFile(address);
  } catch (error) {
    throw new Error(`File-Service: Could not save/share local file. ${String(error)}`, { cause: error });
  } finally {
    app.state.inIntent = false;
  }
}
