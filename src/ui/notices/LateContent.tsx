import { Suspense, use, useEffect, useState, type ReactNode } from 'react';

import { TitleId } from '../dialogs/titleId.ts';
import { useKit } from '../kit.ts';
import { FAILURE_TIME } from '../lazyPart.tsx';
import { ErrorBoundary } from './ErrorBoundary.tsx';
import { Loader } from './Loader.tsx';
import { WayOut } from './StatusPage.tsx';
import { useRetry } from './useRetry.ts';

import './lateContent.css';

/** In ms. Few think of leaving before. */
const LONG_WAIT = 5000;

interface AwaitedProps {
  /** Draws what stands there while the line is away. */
  instead(retry: () => void): ReactNode;
  /** The content fails though there is a line. Without this handler the error goes on to the screen around it. */
  onError?(error: unknown): void;
  children: ReactNode;
}

function Awaited({ instead, onError, children }: AwaitedProps) {
  const { isLineUp } = useKit();
  const [isWaiting, setWaiting] = useState(false);
  const [failure, setFailure] = useState<{ error: unknown }>();
  // If tried again sooner, a part would only repeat its failure.
  const retry = () => setTimeout(setWaiting, FAILURE_TIME, false);
  useRetry(isWaiting ? retry : undefined);
  if (failure) throw failure.error;
  if (isWaiting) return instead(retry);
  const giveUp = onError ?? ((error: unknown) => setFailure({ error }));
  const fail = (error: unknown) => (isLineUp.get() ? giveUp(error) : setWaiting(true));
  return <ErrorBoundary onError={fail}>{children}</ErrorBoundary>;
}

interface LateContentProps extends Pick<AwaitedProps, 'onError' | 'children'> {
  /** Draws a window around the notice that the line is away. Left out where the content stands in one already. */
  frame?(notice: ReactNode): ReactNode;
  close(): void;
}

/** A dialog or panel whose code loads on first use: opened without a line, it appears once the line is back. */
export function LateContent({ frame = (notice) => notice, close, ...content }: LateContentProps) {
  const instead = (retry: () => void) => frame(<NoLine retry={retry} close={close} />);
  return <Awaited instead={instead} {...content} />;
}

/** Shown while the code is on its way. On a bad line that takes long, and nobody should have to wait for it. */
export function Loading({ close, isFullScreen }: { close(): void; isFullScreen?: boolean }) {
  const { t } = useKit();
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setLong, LONG_WAIT, true);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div className={isFullScreen ? 'late-loading is-full-screen' : 'late-loading'}>
      <Loader size="big" />
      {isLong && (
        <WayOut isPrimary={false} onClick={close}>
          {t('general.button.close')}
        </WayOut>
      )}
    </div>
  );
}

/** A part of a page or form whose code loads on first use. Without a line it takes nothing around it along. */
export function LatePart({ standIn = null, children }: { standIn?: ReactNode; children: ReactNode }) {
  return (
    <Awaited instead={() => standIn}>
      <Suspense fallback={standIn}>{children}</Suspense>
    </Awaited>
  );
}

/** The window around the notice takes over its focus, and still hears the keys. */
const passFocusOn = (notice: HTMLElement) => () => {
  if (notice.contains(document.activeElement)) notice.closest<HTMLElement>('[aria-modal]')?.focus();
};

function NoLine({ retry, close }: { retry(): void; close(): void }) {
  const { t } = useKit();
  return (
    <section ref={passFocusOn} className="no-line">
      <Loader size="small" />
      <output id={use(TitleId)}>{t('dialog.offline.text.noInternetConnection')}</output>
      <WayOut onClick={retry}>{t('general.button.tryAgain')}</WayOut>
      <WayOut isPrimary={false} onClick={close}>
        {t('general.button.close')}
      </WayOut>
    </section>
  );
}
