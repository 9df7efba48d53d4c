import { inTime, pause } from '../../../shared/pause.ts';
import type { App } from '../app.ts';
import { isAtWork } from '../askBeforeReload.ts';
import type { CallControl } from '../call/callControl.ts';
import type { CodeUpdate, Host, UpdateFailure } from '../host/host.ts';
import type { Dialogs } from '../overlays/dialogs.ts';
import type { Platform } from '../platform.ts';
import type { Texts } from '../texts/texts.ts';
import { goOnWithCall, keepCallOverUpdate, type CallOverUpdateNeeds } from './callOverUpdate.ts';
import { createUpdateNotice } from './updateNotice.ts';

/** What a check for newer pages ended with; nothing on hosts that have their pages from a server, and before a call. */
export type UpdateOutcome = 'Nothing to update.' | 'Update successfully installed.' | undefined;

export interface InstallerNeeds extends CallOverUpdateNeeds {
  app: Pick<App, 'reload'>;
  callControl: CallOverUpdateNeeds['callControl'] & Pick<CallControl, 'isCallUnderWay' | 'ringing'>;
  dialogs: Pick<Dialogs, 'show'>;
  host: Pick<Host, 'quit'>;
  platform: Pick<Platform, 'iOSApp' | 'vuzix'>;
  texts: Pick<Texts, 't'>;
}

/** The installed app is too old for the newer pages. */
const APP_TOO_OLD = -2;
const NOTHING_NEW = 2;
/** The app still unpacks the pages that came with it. */
const STILL_UNPACKING = -18;

const PAUSE = 1000;
const MOST_TRIES = 30;
/** In ms. What takes longer goes on behind the app, and is installed at a later return. Some hosts never answer. */
const LONGEST_WAIT = 5000;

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

/** Gets newer pages into the app, when there are any. What a call interrupts goes on with the next `install`. */
export function createInstaller(needs: InstallerNeeds, codeUpdate: CodeUpdate) {
  const { app, broadcasts, callControl, dialogs, host, platform, router, texts } = needs;
  const notice = createUpdateNotice(dialogs);
  goOnWithCall(needs);
  let download: { place?: string; found: Promise<Found> } | undefined;

  async function updateInStore(): Promise<UpdateOutcome> {
    if (platform.vuzix) {
      void router.go('UPDATE_REQUIRED');
    } else {
      const text = texts.t('views.confirm.cordovaUpdate.storeUpdateRequiredText');
      await codeUpdate.requestStoreUpdate(text).catch(() => {});
      if (callControl.isCallUnderWay()) return undefined;
      if (platform.iOSApp || !host.quit) app.reload();
      else host.quit();
    }
    // Never answers: this app can't go on.
    return new Promise<never>(() => {});
  }

  function startDownload(place?: string) {
    const found = fetchUpdate(codeUpdate);
    const forget = () => {
      if (download?.found === found) download = undefined;
    };
    found.then((news) => {
      if (news !== 'newer pages') forget();
    }, forget);
    return { place, found };
  }

  function whenCalled(signal: AbortSignal) {
    return new Promise<void>((resolve) => {
      const look = () => callControl.isCallUnderWay() && resolve();
      signal.addEventListener('abort', callControl.ringing.watch(look));
      broadcasts.on('callControl:callTrigger', look, { signal });
      look();
    });
  }

  /** `place` is where the pages come from. */
  return async function install(place?: string): Promise<UpdateOutcome> {
    const life = new AbortController();
    if (download?.place !== place) download = undefined;
    const { found } = (download ??= startDownload(place));
    notice.schedule();
    try {
      const news = await Promise.race([whenCalled(life.signal), inTime(found, LONGEST_WAIT)]);
      if (news === 'nothing') return 'Nothing to update.';
      if (!news || callControl.isCallUnderWay()) return undefined;
      if (news === 'app too old') {
        notice.close();
        return await updateInStore();
      }
      // What somebody is at work on would be lost with the page: the next return of the app installs it.
      if (isAtWork()) return undefined;
      download = undefined;
      notice.open();
      keepCallOverUpdate(needs);
      await codeUpdate.install();
      return 'Update successfully installed.';
    } finally {
      life.abort();
      notice.close();
    }
  };
}
