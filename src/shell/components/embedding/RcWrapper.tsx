import { useEffect, useLayoutEffect, useRef, useState } from 'react';

import { Loader } from '../../../ui/Loader.tsx';
import { StatusPage, WayOut } from '../../../ui/StatusPage.tsx';
import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { bequeathFrame, inheritFrame } from './inheritFrame.ts';
import { createFrame, dressFrame } from './rcWrapperService.ts';

import './rcWrapper.css';

type Phase = 'loading' | 'shown' | 'failed';

const PATIENCE = 15_000;

/** Shows the widgets app at a route; a new `path` gets a new frame, or the one that was on its way there. */
export default function RcWrapper({ path }: { path: string }) {
  const [attempt, setAttempt] = useState(0);
  if (!path) return null;
  return <WidgetsFrame key={`${attempt} ${path}`} path={path} retry={() => setAttempt(attempt + 1)} />;
}

function WidgetsFrame({ path, retry }: { path: string; retry: () => void }) {
  const shell = useShell();
  const t = useTexts();
  const [phase, setPhase] = useState<Phase>('loading');
  const [held, setHeld] = useState<{ frame: HTMLIFrameElement; isInherited: boolean }>();
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (phase !== 'loading') return;
    const limit = setTimeout(() => setPhase('failed'), PATIENCE);
    return () => clearTimeout(limit);
  }, [phase]);

  // A layout effect ends while the frame still stands, and can be left to the next page.
  useLayoutEffect(() => {
    const inherited = inheritFrame(place.current!, path);
    const frame = inherited ?? place.current!.appendChild(createFrame(path, shell));
    setHeld({ frame, isInherited: inherited !== null });
    return () => bequeathFrame(frame);
  }, [shell, path]);

  // The page around it listens by now.
  useEffect(() => {
    if (!held) return;
    const { frame, isInherited } = held;
    const { rcMessenger } = shell;
    const life = new AbortController();
    const greet = () => {
      if (!rcMessenger.register(frame)) return false;
      if (isInherited) rcMessenger.send('route', path);
      setPhase('shown');
      return true;
    };
    const open = () => {
      if (!dressFrame(frame, shell) || !greet()) setPhase('failed');
    };
    frame.addEventListener('load', open, life);
    if (isInherited) greet();
    return () => life.abort();
  }, [shell, path, held]);

  if (phase === 'failed') {
    return (
      <StatusPage
        icon="cloud_off"
        title={t('feature.title.error')}
        text={t('general.label.systemNotReachable')}
        waysOut={<WayOut onClick={retry}>{t('general.button.tryAgain')}</WayOut>}
      />
    );
  }
  return (
    <div ref={place} className="rc-wrapper" data-phase={phase}>
      {phase === 'loading' && (
        <div className="rc-wrapper-loading">
          <Loader size="big" />
        </div>
      )}
    </div>
  );
}
