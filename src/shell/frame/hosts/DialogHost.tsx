import { Suspense } from 'react';

import { PlainWindow, type CloseReason, type WindowProps } from '../../../ui/dialogs/PlainWindow.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { lazyPart, usePartsAhead } from '../../../ui/lazyPart.tsx';
import { ErrorBoundary } from '../../../ui/notices/ErrorBoundary.tsx';
import { FullscreenLoader } from '../../../ui/notices/Loader.tsx';
import { isCallSmall } from '../../core/isSmallScreen.ts';
import { usualLayout, type OpenDialog } from '../../core/overlays/dialogs.ts';
import { useShell } from '../../core/useShell.ts';

// The control kit's windows arrive with the first dialog, not with the first page.
export const DialogWindow = lazyPart(() => import('./DialogWindow.tsx'));

export function DialogHost() {
  const { dialogs, logger, platform, toast } = useShell();
  const asking = useValue(dialogs.asking);
  const isSmall = isCallSmall(platform, useWindowSize().width);
  return useValue(dialogs.open).map((dialog, place, all) => {
    const fail = (error: unknown) => {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
      dialog.cancel(error);
    };
    const layout = usualLayout(dialog, all, { isSmall, asking });
    return (
      <ErrorBoundary key={dialog.id} onError={fail}>
        <Suspense fallback={<FullscreenLoader />}>
          <Dialog dialog={dialog} isCovered={place < all.length - 1} isAside={layout === 'conference'} />
        </Suspense>
      </ErrorBoundary>
    );
  });
}

type DialogPlace = Pick<WindowProps, 'isCovered' | 'isAside'> & { dialog: OpenDialog };

function Dialog({ dialog, ...place }: DialogPlace) {
  const { content, options, cancel } = dialog;
  const Window = options.plain ? PlainWindow : DialogWindow;
  if (!usePartsAhead(Window, content.type)) return !place.isAside && <FullscreenLoader />;
  const leave = (reason: CloseReason) => {
    const mayClose =
      reason === 'escapeKeyDown' ? options.escapeToClose !== false : options.clickOutsideToClose;
    if (mayClose) cancel(reason);
  };
  return (
    <Window fullScreen={options.fullscreen} {...place} onClose={leave}>
      {content}
    </Window>
  );
}
