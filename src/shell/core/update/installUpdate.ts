import { pause } from '../../../shared/pause.ts';
import type { App } from '../app.ts';
import type { CodeUpdate, Host, UpdateFailure } from '../host/host.ts';
import type { Dialogs } from '../overlays/dialogs.ts';
import type { Platform } from '../platform.ts';
import type { Router } from '../router/router.ts';
import type { Texts } from '../texts/texts.ts';
import { createUpdateNotice } from './updateNotice.ts';

/** What a check for newer pages ended with; nothing on hosts that have their pages from a server. */
export type UpdateOutcome = 'Nothing to update.' | 'Update successfully installed.' | undefined;

export interface InstallerNeeds {
  app: Pick<App, 'reload'>;
  dialogs: Pick<Dialogs, 'show'>;
  host: Pick<Host, 'quit'>;
  platform: Pick<Platform, 'iOSApp' | 'vuzix'>;
  router: Pick<Router, 'go'>;
  texts: Pick<Texts, 't'>;
}

/** The installed app is too old for the newer pages. */
const APP_TOO_OLD = -2;
const NOTHING_NEW = 2;
/** The app still unpacks the pages that came with it. */
const STILL_UNPACKING = -18;

const PAUSE = 1000;
const MOST_TRIES = 30;

type Found = 'newer pages' | 'nothing' | 'app too old';

async function fetchUpdate(codeUpdate: CodeUpdate): Promise<Found> {
  for (let tries = 1; ; tries++) {
    try {
      await codeUpdate.fetch();
      return 'newer pages';
    } catch (failure) {
      const { code } = failure as UpdateFailure;
      if (code === NOTHING_NEW) return 'nothing';
      if (code === APP_TOO_OLD) return 'app too old';
      if (code !== STILL_UNPACKING || tries === MOST_TRIES) throw failure;
      await pause(PAUSE);
    }
  }
}

/** Gets newer pages into the app, when there are any. */
export async function installUpdate(needs: InstallerNeeds, codeUpdate: CodeUpdate): Promise<UpdateOutcome> {
  const { app, dialogs, host, platform, router, texts } = needs;
  const notice = createUpdateNotice(dialogs);

  async function updateInStore() {
    if (platform.vuzix) return void router.go('UPDATE_REQUIRED');
    const text = texts.t('views.confirm.cordovaUpdate.storeUpdateRequiredText');
    await codeUpdate.requestStoreUpdate(text).catch(() => {});
    if (platform.iOSApp || !host.quit) app.reload();
    else host.quit();
  }

  notice.schedule();
  try {
    const found = await fetchUpdate(codeUpdate);
    if (found === 'nothing') return 'Nothing to update.';
    if (found === 'app too old') {
      notice.close();
      await updateInStore();
      // This app goes no further.
      return await new Promise<never>(() => {});
    }
    notice.open();
    await codeUpdate.install();
    return 'Update successfully installed.';
  } finally {
    notice.close();
  }
}
