import { useEffect, useRef } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { StageButton } from '../../../ui/StageButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './loaderHost.css';

/** Covers the page from the press that leads into a call until the call is there. */
export function LoaderHost() {
  const { callControl, loader, sessionControl } = useShell();
  const t = useTexts();
  const shown = useValue(loader.current);
  const ringing = useValue(callControl.ringing);
  const isAwaited = useValue(callControl.isAwaited);
  const { phase } = useValue(callControl.life);
  const { isJoined } = useValue(sessionControl.live);
  const isEntering =
    isAwaited ||
    ringing.phase === 'accepted' ||
    phase === 'joining' ||
    (phase === 'established' && !isJoined);
  if (!shown && !isEntering) return null;
  return <PageLoader text={t(shown?.text || 'views.conference.loader.establishCall')} />;
}

function PageLoader({ text }: { text: string }) {
  const { broadcasts, callControl, loader, router, storage } = useShell();
  const t = useTexts();
  const cover = useRef<HTMLDivElement>(null);

  // One press more must not reach what lies below.
  useEffect(() => cover.current?.focus(), []);

  function turnBack() {
    const page = router.current.get()?.name;
    // The page of the call says that it has ended.
    broadcasts.send('conference:leave', undefined);
    callControl.sendCallInviteCancel();
    callControl.hangUp();
    loader.hide();
    if (page === 'JOIN') void router.go(storage.features.state.default.all, {}, { resumes: true });
  }

  return (
    <div ref={cover} id="presentation-modal" className="page-loader dark-mode" tabIndex={-1}>
      <Loader size="big" />
      <output>{text}</output>
      <StageButton
        icon="call_end"
        label={t('dialog.contacts.outgoingCall.button.hangUp')}
        className="hang-up"
        isFinal
        onClick={turnBack}
      />
    </div>
  );
}
