import { use, useLayoutEffect, useState, type KeyboardEvent, type ReactNode } from 'react';

import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { InDialog } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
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
  const { broadcasts, dialogs, logger } = useShell();
  const t = useTexts();
  const [isSyncOn, setSyncOn] = useState(false);
  const { id, wish } = use(InDialog);
  /** The others go on with the file. */
  const leaveAlone = ({ key }: KeyboardEvent) => key === 'Escape' && wish && dialogs.wish(id, 'conference');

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
      <DialogBar title={t(heading)} tools={toggleSync} onClose={cancel} />
      <div className="viewers-content" role="presentation" onKeyDown={leaveAlone}>
        {children}
      </div>
      <SplitFeature title={t(heading)} />
    </>
  );
}
