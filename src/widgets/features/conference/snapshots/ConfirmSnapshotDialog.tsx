import { useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createNotices } from '../notices/notices.ts';
import { QualityChooser } from './QualityChooser.tsx';
import { createSnapshotActions, type Quality } from './snapshotActions.ts';
import type { SnapShot } from './snapshots.ts';
import { createSnapshotService } from './snapshotService.ts';

import './snapshotDialog.css';

type Task = 'native' | 'save' | 'whiteboard';

export default function ConfirmSnapshotDialog({
  snapShot,
  onClose,
}: {
  snapShot: SnapShot;
  onClose(): void;
}) {
  const { platformService } = useWidgets();
  const { publish, takeNativePhoto, takeShownInstead } = useService(createSnapshotActions);
  const { canTakeMobileNativeSnapshot } = useService(createSnapshotService);
  const t = useTexts();
  const notice = useValue(useService(createNotices).currentSnackbar);
  const { video, features } = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant.live);
  const isSignedIn = useWidgetsState((state) => Boolean(state.user.me.user?._id));
  const [quality, setQuality] = useState<Quality>('remote');
  const [running, setRunning] = useState<Task>();
  const { image, wasSending } = snapShot;
  const isOwn = wasSending || video.send;
  const isMobile = platformService.isMobile();

  async function run(task: Task) {
    if (running) return;
    setRunning(task);
    await (task === 'native' ? takeNativePhoto() : publish(isOwn ? 'local' : quality, task));
    setRunning(undefined);
  }

  function choose(next: Quality) {
    setQuality(next);
    if (next === 'local') takeShownInstead();
  }

  const button = (task: Task, text: string, isDisabled = false) => (
    <DialogButton
      variant={task === 'whiteboard' ? 'contained' : 'outlined'}
      disabled={isDisabled || !image || (running !== undefined && running !== task)}
      aria-busy={running === task}
      onClick={() => void run(task)}
    >
      {text}
    </DialogButton>
  );

  return (
    <DialogWindow
      className="confirm-snapshot-dialog"
      fullScreen={isMobile || screen.width < 431}
      onClose={onClose}
    >
      <DialogFrame
        className="confirm-snapshot-dialog-content"
        title={t('conference.snapshot.title')}
        onClose={onClose}
        actions={
          <>
            {!isOwn && <QualityChooser value={quality} onChange={choose} />}
            {video.send && canTakeMobileNativeSnapshot() && button('native', t('snapshot.native'))}
            {isSignedIn && button('save', t('conference.snapshot.accept'))}
            {button('whiteboard', t('conference.snapshot.open'), features.length > 0)}
          </>
        }
      >
        {image ? (
          <img
            src={image.src}
            alt={t('conference.additional-buttons.ariaLabel.snapshot')}
            className={isMobile ? 'mobile-img' : 'desktop-img'}
          />
        ) : (
          <Loader size="small" />
        )}
        {/* A screen reader reads nothing outside a dialog, and so would miss that saving failed. */}
        <output className="visually-hidden">{notice?.message}</output>
      </DialogFrame>
    </DialogWindow>
  );
}
