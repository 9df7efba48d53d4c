import { useEffect, useLayoutEffect, useRef, useState } from 'react';

import { Loader } from '../../../ui/notices/Loader.tsx';
import { StatusPage, TryAgain } from '../../../ui/notices/StatusPage.tsx';
import { createSaving } from '../../core/server/saving.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { usePageTitle } from '../usePageTitle.ts';
import { bequeathFrame, hasLoadedAhead, inheritFrame, takeFrameAhead } from './inheritFrame.ts';
import { passEscape } from './passEscape.ts';
import { createRcWrapperService } from './rcWrapperService.ts';

import './rcWrapper.css';

/** What comes late still opens: a slow line would have to begin anew. */
type Phase = 'loading' | 'late' | 'shown' | 'failed';

const PATIENCE = 15_000;

interface RcWrapperProps {
  path: string;
  /** The frame takes the size of what it shows, instead of filling its place. */
  scale?: boolean;
  /** The page below it may have a frame too, which keeps the call. */
  isInDialog?: boolean;
}

/** Shows the widgets app at a route; a new `path` gets a new frame, or the one that was on its way there. */
export default function RcWrapper({ path, scale, isInDialog }: RcWrapperProps) {
  const [attempt, setAttempt] = useState(0);
  if (!path) return null;
  return (
    <WidgetsFrame
      key={`${attempt} ${path}`}
      path={path}
      scale={scale}
      isInDialog={isInDialog}
      retry={() => setAttempt(attempt + 1)}
    />
  );
}

function WidgetsFrame({ path, scale, isInDialog, retry }: RcWrapperProps & { retry: () => void }) {
  const shell = useShell();
  const rcWrapperService = useService(createRcWrapperService);
  const saving = useService(createSaving);
  const t = useTexts();
  const [phase, setPhase] = useState<Phase>('loading');
  const [held, setHeld] = useState<{ frame: HTMLIFrameElement; isInherited: boolean }>();
  const place = useRef<HTMLDivElement>(null);
  const title = usePageTitle() || shell.storage.app.name;
  useEffect(() => held?.frame.setAttribute('title', title), [held, title]);

  useEffect(() => {
    if (phase !== 'loading') return;
    const limit = setTimeout(() => setPhase('late'), PATIENCE);
    return () => clearTimeout(limit);
  }, [phase]);

  // A layout effect ends while the frame still stands, and can be left to the next page.
  useLayoutEffect(() => {
    const inherited = inheritFrame(place.current!, path);
    const frame =
      inherited ??
      takeFrameAhead(place.current!, path) ??
      place.current!.appendChild(rcWrapperService.getIFrameElement(path));
    // Only the screen's name is logged: a password or an invitation may follow it.
    const screen = path.split(/[/?]/, 2).join('/');
    shell.logger.dev(`rc-wrapper loaded path ${rcWrapperService.getIFrameMetadata().hostname}${screen}`);
    setHeld({ frame, isInherited: inherited !== null });
    return () => {
      bequeathFrame(frame);
      // A screen that is gone can't tell any more that the app in front of this one has closed.
      queueMicrotask(() => {
        if (!frame.isConnected) shell.app.state.inIntent = false;
      });
    };
  }, [shell, rcWrapperService, path]);

  // By this drawing the page around the frame listens.
  useEffect(() => {
    if (!held) return;
    const { frame, isInherited } = held;
    const { logger, rcMessenger, router } = shell;
    logger.dev('rc-wrapper received the iFrame');
    const life = new AbortController();
    const greet = () => {
      if (!rcMessenger.register(frame, { isInDialog })) return false;
      rcMessenger.send('communication:data', { saving });
      if (isInherited) rcMessenger.send('route', path);
      if (scale) fitToContent(frame);
      if (isInDialog) passEscape(frame, life);
      // In a call the dialog around it is dark, and the call's own screen always is.
      if (isInDialog && router.current.get()?.name === 'conference') {
        rcMessenger.send('communication:theme-changed', { theme: 'dark' });
      }
      setPhase('shown');
      return true;
    };
    const open = () => {
      if (rcWrapperService.dress(frame) && greet()) return;
      logger.error('rc-wrapper', 'No widgets app answers in the frame.');
      setPhase('failed');
    };
    frame.addEventListener('load', open, life);
    if (isInherited) greet();
    else if (hasLoadedAhead(frame)) open();
    return () => life.abort();
  }, [shell, rcWrapperService, saving, path, scale, isInDialog, held]);

  const startAnew = () => {
    // The next one would take it over.
    held?.frame.remove();
    retry();
  };
  const notice = (
    <StatusPage
      icon="cloud_off"
      title={t('feature.title.error')}
      text={t('general.label.systemNotReachable')}
      waysOut={<TryAgain retry={startAnew} />}
    />
  );
  if (phase === 'failed') return notice;
  return (
    <div ref={place} className="rc-wrapper" data-phase={phase}>
      {phase === 'loading' && (
        <div className="rc-wrapper-loading">
          <Loader size="big" />
        </div>
      )}
      {phase === 'late' && <div className="rc-wrapper-late">{notice}</div>}
    </div>
  );
}

function fitToContent({ contentDocument, style }: HTMLIFrameElement) {
  if (!contentDocument) return;
  style.width = `${contentDocument.body.scrollWidth}px`;
  style.height = `${contentDocument.body.scrollHeight}px`;
}
