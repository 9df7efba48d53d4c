import { insistOn } from '../../../shared/loadCode.ts';
import { inTime, pause } from '../../../shared/pause.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { CallControl } from '../call/callControl.ts';
import type { Dialogs } from '../overlays/dialogs.ts';
import type { Toast } from '../overlays/toast.ts';
import type { Logger } from '../reports/logger.ts';

/** Handles code that loads on first use and doesn't come. */
export interface LateCode {
  /** Tells the person why it didn't open. `address` is the page that they wanted. */
  fail(error: unknown, text?: string, address?: string): void;
  /**
   * Reloads the page when a newer build is why the code didn't load, and no work would be lost. Otherwise it resolves.
   * It is for what others wait for, such as a call's page.
   */
  reloadIfOutdated(error: unknown): Promise<void>;
}

export interface OfferNeeds {
  broadcasts: Broadcasts;
  callControl: Pick<CallControl, 'getCallID'>;
  dialogs: Pick<Dialogs, 'isWriting' | 'open' | 'show'>;
}

interface Needs extends OfferNeeds {
  logger: Pick<Logger, 'error'>;
  toast: Pick<Toast, 'show'>;
}

/** Resolves with true when the person is told that a newer build is why something didn't open. */
export type NewBuildOffer = (address?: string, isAwaited?: boolean) => Promise<boolean>;

/** In ms. A cheap phone draws its first page meanwhile, and should do nothing else. */
const FIRST_PAGE = 300;
/** In ms. On a line that is dead without a word the offer itself may come minutes later. */
const LONGEST_WAIT = 3000;

async function loadOffer() {
  await pause(FIRST_PAGE);
  return import('./newBuild.tsx');
}

export function createLateCode(needs: Needs, load = loadOffer): LateCode {
  const { broadcasts, logger, toast } = needs;
  /** The code that offers a newer build. A failure before it has loaded waits for it. */
  let offer: Promise<NewBuildOffer | undefined> | undefined;

  // It is fetched at the start, because a newer build on the server takes this one's code away.
  broadcasts.on('application:started', () => {
    offer = insistOn(load).then(
      ({ offerNewBuild }) => offerNewBuild(needs),
      (error: unknown): undefined => void logger.error(error),
    );
  });

  return {
    async fail(error, text = 'general.label.systemNotReachable', address) {
      logger.error(error);
      const offerNewBuild = await offer;
      if (!(await offerNewBuild?.(address))) toast.show({ text, type: 'error' });
    },
    async reloadIfOutdated(error) {
      logger.error(error);
      const offerNewBuild = await inTime(offer, LONGEST_WAIT);
      await offerNewBuild?.(undefined, true);
    },
  };
}
