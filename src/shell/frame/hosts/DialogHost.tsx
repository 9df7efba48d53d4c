import { Suspense } from 'react';

import { PlainWindow, type CloseReason } from '../../../ui/dialogs/PlainWindow.tsx';
import { ErrorBoundary } from '../../../ui/ErrorBoundary.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { lazyPart, usePartsAhead } from '../../../ui/lazyPart.tsx';
import { FullscreenLoader } from '../../../ui/Loader.tsx';
import type { OpenDialog } from '../../core/overlays/dialogs.ts';
import { useShell } from '../../core/useShell.ts';

// The control kit's windows arrive with the first dialog, not with the first page.
export const DialogWindow = lazyPart(() => import('./DialogWindow.tsx'));

export function DialogHost() {
  const { dialogs, logger, toast } = useShell();
  return useValue(dialogs.open).map((dialog, place, all) => {
    const fail = (error: unknown) => {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
      dialog.cancel(error);
    };
    return (
      <ErrorBoundary key={dialog.id} onError={fail}>
        <Suspense fallback={<FullscreenLoader />}>
          <Dialog dialog={dialog} isCovered={place < all.length - 1} />
        </Suspense>
      </ErrorBoundary>
    );
  });
}

function Dialog({ dialog, isCovered }: { dialog: OpenDialog; isCovered: boolean }) {
  const { content, options, cancel } = dialog;
  const Window = options.plain ? PlainWindow : DialogWindow;
  if (!usePartsAhead(Window, content.type)) return <FullscreenLoader />;
  const leave = (reason: CloseReason) => {
    const mayClose =
      reason === 'escapeKeyDown' ? options.escapeToClose !== false : options.clickOutsideToClose;
    if (mayClose) cancel(reason);
  };
  return (
    <Window fullScreen={options.fullscreen} isCovered={isCovered} onClose={leave}>
      {content}
    </Window>
  );
}
