import { use, useEffect, useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode } from 'react';

import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { InDialog } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { mayCloseForAll } from '../mayCloseForAll.ts';
import { SplitFeature } from '../splitView/SplitFeature.tsx';
import type { Topic } from './inStep.ts';

import './viewers.css';

interface SyncDialogProps {
  topic: Topic;
  heading: string;
  cancel(): void;
  children: ReactNode;
}

/**
 * The frame of a viewer: its heading, the switch for following the others, the button that closes it and the split
 * view.
 */
export function SyncDialog({ topic, heading, cancel, children }: SyncDialogProps) {
  const shell = useShell();
  const { broadcasts, callControl, dialogs, logger, sessionControl } = shell;
  const t = useTexts();
  const [isSyncOn, setSyncOn] = useState(false);
  const { id, wish } = use(InDialog);
  /** The others go on with the file, and one can come back to it. */
  const backToCall = () => dialogs.wish(id, 'conference');

  const leaveByEscape = ({ key }: KeyboardEvent) => key === 'Escape' && wish && backToCall();

  const question = useRef<AbortController>(null);
  useEffect(() => () => question.current?.abort(), []);
  async function close() {
    const { isAlone, isRestricted } = sessionControl.live.get();
    const hasCompany = callControl.getCallID() !== '' && !isAlone;
    // The server lets them close it for nobody else.
    if (hasCompany && isRestricted) return wish ? backToCall() : cancel();
    const { signal } = (question.current = new AbortController());
    if (!hasCompany || (await mayCloseForAll(shell, 'dialog.sharedFile.confirm.close', signal))) cancel();
  }

  // This listens before the viewer inside begins, which reports its state at once.
  useLayoutEffect(
    () =>
      broadcasts.on(`${topic}:syncChanged`, (isOn) => {
        logger.dev(`${topic}:syncChanged`, isOn);
        broadcasts.send(`${topic}:syncMode`, isOn);
        setSyncOn(isOn);
      }),
    [broadcasts, logger, topic],
  );

  const toggleSync = (
    <IconButton
      icon={isSyncOn ? 'notification:sync' : 'notification:sync_disabled'}
      label={t(
        isSyncOn ? 'dialog.filemanager.tooltip.sync.disable' : 'dialog.filemanager.tooltip.sync.enable',
      )}
      onClick={() => broadcasts.send(`${topic}:toggleSync`)}
    />
  );
  return (
    <>
      <DialogBar title={t(heading)} tools={toggleSync} onClose={close} />
      <div className="viewers-content" role="presentation" onKeyDown={leaveByEscape}>
        {children}
      </div>
      <SplitFeature />
    </>
  );
}
