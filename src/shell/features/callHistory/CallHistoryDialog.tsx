import { useEffect, useState, type KeyboardEvent } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import { DialogWindow } from '../../../ui/dialogs/DialogWindow.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { isComposing } from '../../../ui/inputs/isComposing.ts';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { CallDetail } from './detail/CallDetail.tsx';
import { createEditing } from './detail/editing.ts';
import { createHistoryScreen, WIDE } from './historyScreen.ts';
import { ListState, SidenavCallHistory } from './list/SidenavCallHistory.tsx';

import './callHistory.css';

export default function CallHistoryDialog({ close }: DialogProps) {
  const shell = useShell();
  const t = useTexts();
  const [screen] = useState(() => createHistoryScreen(shell));
  const [editing] = useState(() => createEditing(shell, screen));
  const { isListOpen, selectedID, calls } = useValue(screen);
  const isWide = useWindowSize().width >= WIDE;
  useCallEnd(close);

  useEffect(() => {
    const life = new AbortController();
    screen.start(life.signal);
    editing.start(life.signal);
    return () => life.abort();
  }, [editing, screen]);

  const closeDialog = async () => (await editing.mayClose()) && close();
  const closeList = () => screen.change({ isListOpen: false });

  /** The window would close without asking about what was typed. */
  function leaveByKey(event: KeyboardEvent) {
    if (event.key !== 'Escape' || isComposing(event.nativeEvent)) return;
    event.stopPropagation();
    void closeDialog();
  }

  const list = <SidenavCallHistory screen={screen} onPick={editing.selectCall} />;
  const listTitle = t('dialog.callhistory.sidenav.heading.callList');
  const withoutCall = isWide || calls.length > 0;
  return (
    // Focusable, so that a press beside the fields doesn't take the keys elsewhere.
    <div
      id="dialogCallHistory"
      className="call-history"
      role="presentation"
      tabIndex={-1}
      onKeyDown={leaveByKey}
    >
      <div className="call-history-bar">
        {!isWide && (
          <IconButton
            icon="menu"
            label={listTitle}
            aria-haspopup="dialog"
            onClick={() => screen.change({ isListOpen: true })}
          />
        )}
        <DialogBar title={t('feature.title.call_history')} onClose={closeDialog} />
      </div>
      <div className="call-history-body">
        {isWide && <aside aria-label={listTitle}>{list}</aside>}
        <CallDetail screen={screen} editing={editing}>
          {!selectedID && !isWide && <ListState screen={screen} />}
          {!selectedID && withoutCall && (
            <ListNotice icon="history" text={t('dialog.callhistory.text.noCall')} />
          )}
        </CallDetail>
      </div>
      {!isWide && isListOpen && (
        <DialogWindow className="call-history-sheet" onClose={closeList}>
          <DialogBar title={listTitle} onClose={closeList} />
          {list}
        </DialogWindow>
      )}
    </div>
  );
}
