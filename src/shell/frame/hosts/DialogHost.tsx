import { Suspense } from 'react';

import { ErrorBoundary } from '../../../ui/ErrorBoundary.tsx';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { FullscreenLoader } from '../../../ui/Loader.tsx';
import { useValue } from '../../../ui/useValue.ts';
import { useShell } from '../../core/useShell.ts';

// The control kit's windows arrive with the first dialog, not with the first page.
const DialogWindow = lazyPart(() => import('./DialogWindow.tsx'));

export function DialogHost() {
  const { dialogs, logger, toast } = useShell();
  return useValue(dialogs.open).map((dialog) => {
    const fail = (error: unknown) => {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
      dialog.cancel(error);
    };
    return (
      <ErrorBoundary key={dialog.id} onError={fail}>
        <Suspense fallback={<FullscreenLoader />}>
          <DialogWindow dialog={dialog} />
        </Suspense>
      </ErrorBoundary>
    );
  });
}
