import { use, useState, type ReactNode } from 'react';

import { TitleId } from '../dialogs/titleId.ts';
import { useKit } from '../kit.ts';
import { FAILURE_TIME } from '../lazyPart.tsx';
import { ErrorBoundary } from './ErrorBoundary.tsx';
import { Loader } from './Loader.tsx';
import { WayOut } from './StatusPage.tsx';
import { useRetry } from './useRetry.ts';

import './lateContent.css';

interface LateContentProps {
  /** Draws the window around the notice that the line is away, or what stands in for it. The place may be a window. */
  frame?(notice: ReactNode): ReactNode;
  close?(): void;
  /** It can't be had with a line either. */
  onError(error: unknown): void;
  children: ReactNode;
}

/** A dialog or panel whose code loads on first use: what is opened in a lift opens on the way out. */
export function LateContent({ frame = (notice) => notice, close, onError, children }: LateContentProps) {
  const { isLineUp } = useKit();
  const [isWaiting, setWaiting] = useState(false);
  // Sooner a part would only repeat its failure.
  const retry = () => setTimeout(setWaiting, FAILURE_TIME, false);
  useRetry(isWaiting ? retry : undefined);
  if (isWaiting) return frame(<NoLine retry={retry} close={close} />);
  const fail = (error: unknown) => (isLineUp.get() ? onError(error) : setWaiting(true));
  return <ErrorBoundary onError={fail}>{children}</ErrorBoundary>;
}

/** The window around the notice takes over its focus, and still hears the keys. */
const passFocusOn = (notice: HTMLElement) => () => {
  if (notice.contains(document.activeElement)) notice.closest<HTMLElement>('[aria-modal]')?.focus();
};

function NoLine({ retry, close }: { retry(): void; close?(): void }) {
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
