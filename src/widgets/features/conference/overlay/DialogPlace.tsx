import { Suspense, useEffect, useState, type ReactNode } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { ErrorBoundary } from '../../../../ui/notices/ErrorBoundary.tsx';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';

const RETRY_AFTER = 5000;

/** Shields the call and the other dialogs from a dialog whose code doesn't arrive, and tries that one again. */
export function DialogPlace({ children }: { children: ReactNode }) {
  const { createLogger } = useWidgets();
  const { notify } = useKit();
  const t = useTexts();
  const [failures, setFailures] = useState(0);
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    const timer = failures ? setTimeout(setAttempt, RETRY_AFTER, failures) : undefined;
    return () => clearTimeout(timer);
  }, [failures]);

  function fail(error: unknown) {
    setFailures(failures + 1);
    if (failures) return;
    createLogger('Conference UI').error(error);
    notify(t('conference.error.message'), 'error');
  }

  return (
    <ErrorBoundary key={attempt} onError={fail}>
      <Suspense>{children}</Suspense>
    </ErrorBoundary>
  );
}
