import { Suspense, useEffect, useState, type RefObject } from 'react';

import { focusedControl } from '../../../../ui/dialogs/focusedControl.ts';
import { wayOut } from '../../../../ui/dialogs/leaveDialog.ts';
import { useFocusInside } from '../../../../ui/dialogs/useFocusInside.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { FAILURE_TIME } from '../../../../ui/lazyPart.tsx';
import { ErrorBoundary } from '../../../../ui/notices/ErrorBoundary.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import type { DrawerEntry } from './drawerEntries.ts';

interface ConferenceDrawerProps {
  entry: DrawerEntry;
  /** Holds the drawer and the buttons that switch it: the focus goes round in both. */
  side: RefObject<HTMLElement | null>;
  onClose(): void;
}

/** The frame of whichever drawer is open. */
export function ConferenceDrawer({ entry: { id, Content }, side, onClose }: ConferenceDrawerProps) {
  const { createLogger } = useWidgets();
  const t = useTexts();
  const isLineUp = useValue(useKit().isLineUp);
  const [opener] = useState(focusedControl);
  const [attempt, setAttempt] = useState(0);
  // If it were tried again sooner, a part would only repeat its failure.
  const retry = () => setTimeout(setAttempt, FAILURE_TIME, attempt + 1);
  useFocusInside(side, opener);

  // A row or button that disappears takes the focus along, and Escape would no longer reach the drawer.
  useEffect(() => {
    const box = side.current;
    if (!box) return;
    const changes = new MutationObserver(() => {
      if (document.hasFocus() && document.activeElement === document.body) box.focus();
    });
    changes.observe(box, { childList: true, subtree: true });
    return () => changes.disconnect();
  }, [side]);

  return (
    <>
      <div className="conference-drawer-backdrop" role="presentation" onClick={onClose} />
      <div className="drawer conference-drawer">
        <div className="conference-drawer-header">
          <button type="button" aria-label={t('general.button.close')} onClick={onClose} {...wayOut}>
            <Icon name="close" />
          </button>
        </div>
        <ErrorBoundary
          key={`${id} ${attempt}`}
          onError={createLogger('Conference UI').error}
          errorPage={
            <ListNotice
              icon="error"
              text={t(isLineUp ? 'conference.error.message' : 'dialog.offline.text.noInternetConnection')}
              onRetry={retry}
            />
          }
        >
          <Suspense fallback={<Loader size="small" />}>
            <Content />
          </Suspense>
        </ErrorBoundary>
      </div>
    </>
  );
}
