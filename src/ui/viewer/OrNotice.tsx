import { useState, type ReactNode } from 'react';

import { useKit } from '../kit.ts';
import { ListNotice } from '../notices/ListNotice.tsx';

/** A file that does not come is told of, and asked for again with the line. */
export function OrNotice({ children }: { children(fail: () => void): ReactNode }) {
  const { isLineUp, t } = useKit();
  const [failure, setFailure] = useState<{ hadLine: boolean }>();
  if (!failure) return children(() => setFailure({ hadLine: isLineUp.get() }));
  const retry = () => setFailure(undefined);
  return failure.hadLine ? (
    <ListNotice icon="error_outline" text={t('general.label.error')} onRetry={retry} />
  ) : (
    <ListNotice text={t('dialog.offline.text.noInternetConnection')} onRetry={retry} />
  );
}
