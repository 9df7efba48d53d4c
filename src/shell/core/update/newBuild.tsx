import { use } from 'react';

import { isFetchingAhead } from '../../../shared/fetchAhead.ts';
import { hasNewBuild, PATIENCE } from '../../../shared/requests/hasNewBuild.ts';
import { wasReloaded } from '../../../shared/wasReloaded.ts';
import { TitleId } from '../../../ui/dialogs/titleId.ts';
import { WayOut } from '../../../ui/notices/StatusPage.tsx';
import { isAtWork } from '../askBeforeReload.ts';
import type { DialogProps } from '../overlays/dialogs.ts';
import { useTexts } from '../texts/useTexts.ts';
import type { NewBuildOffer, OfferNeeds } from './lateCode.ts';

import './update.css';

const FRESH = 30_000;

/** Such a page isn't loaded anew again: if several servers had different builds, that would never end. */
const isJustReloaded = () => performance.now() < FRESH && wasReloaded();

/**
 * With a new build on the server, what this page hasn't loaded yet is gone. Offers to load the page anew, but neither
 * during a call nor while something stands in a form that would be lost.
 */
export function offerNewBuild({ broadcasts, callControl, dialogs }: OfferNeeds): NewBuildOffer {
  let phase: 'untold' | 'owed' | 'shown' | 'declined' = 'untold';
  let wanted: string | undefined;

  const isBusy = () => callControl.getCallID() !== '' || dialogs.isWriting();

  function show() {
    phase = 'shown';
    dialogs.show(NewBuild, {}, { plain: true, multiple: true, outlastsSignOut: true }).then(
      () => {
        // The browser may ask first, and the person may stay.
        phase = 'declined';
        if (wanted) location.assign(wanted);
        else location.reload();
      },
      (reason?: unknown) => {
        // Without a reason nobody has answered: something else took its place, such as a call.
        phase = reason ? 'declined' : 'owed';
        showOwed();
      },
    );
  }

  const showOwed = () => {
    if (phase === 'owed' && !isBusy()) show();
  };
  broadcasts.on('callControl:callEnded', showOwed);
  dialogs.open.watch(showOwed);

  const offer: NewBuildOffer = async (address, isAwaited) => {
    if (!(await hasNewBuild(address ?? location.href))) return false;
    if (isAwaited && !isBusy() && !isAtWork() && !isJustReloaded()) {
      location.reload();
      return new Promise(() => {});
    }
    if (phase === 'shown') return true;
    // Who is busy is offered it later, and no longer wants that page by then.
    wanted = isBusy() ? undefined : address;
    phase = 'owed';
    showOwed();
    return !isBusy();
  };

  // Code may fail to load without a press. Then a new build is offered only once.
  addEventListener('vite:preloadError', () => {
    if (isFetchingAhead()) return;
    setTimeout(() => {
      if (phase === 'untold') void offer();
    }, PATIENCE);
  });
  return offer;
}

function NewBuild({ close, cancel }: DialogProps) {
  const t = useTexts();
  return (
    <section className="update-progress">
      <h2 id={use(TitleId)}>{t('feature.title.update_required')}</h2>
      <p>{t('views.updateRequired.text.newVersion')}</p>
      <WayOut onClick={() => close()}>{t('views.otherInstanceLoggedIn.button.reloadApplication')}</WayOut>
      <WayOut isPrimary={false} onClick={() => cancel('declined')}>
        {t('dialog.screenRecorder.wasSaved.cancel')}
      </WayOut>
    </section>
  );
}
