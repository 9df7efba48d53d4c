import { use, useEffect, useRef, useState } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { VoiceCommandChips } from '../../../../ui/voice/VoiceCommandChips.tsx';
import { InDialog, type DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { Shared, type ViewerProps } from './Shared.tsx';
import { SyncDialog } from './SyncDialog.tsx';
import type { Viewing } from './syncService.ts';
import { FIRST_FRAME, keepVideoInStep } from './videoInStep.ts';

const PLAYER = 'instructions.run.step.annyang.files.videoplayer';

export default function VideoSessionPlayerDialog({ locals, cancel }: DialogProps<Viewing>) {
  const t = useTexts();
  const unsupported = useShell().platform.iOS && locals.file?.contentType === 'video/webm';
  return (
    <SyncDialog topic="videosession" heading="dialog.filemanager.videos.title.syncVideo" cancel={cancel}>
      {unsupported ? (
        <ListNotice icon="warning" text={t('dialog.filemanager.videos.error.unsupported')} />
      ) : (
        <Shared viewing={locals} viewer={VideoSessionPlayer} />
      )}
    </SyncDialog>
  );
}

function VideoSessionPlayer({ viewing, address: videoUrl }: ViewerProps) {
  const shell = useShell();
  const t = useTexts();
  const { isHmt1 } = useKit();
  const player = useRef<HTMLVideoElement>(null);
  const [hasFailed, setFailed] = useState(!videoUrl);

  useEffect(() => {
    const video = player.current;
    if (!video || !videoUrl) return;
    const life = new AbortController();
    keepVideoInStep(shell, viewing, video, life.signal);
    video.src = `${videoUrl}#t=${FIRST_FRAME}`;
    return () => {
      life.abort();
      // A video that has left the page would go on loading.
      video.removeAttribute('src');
      video.load();
    };
  }, [shell, viewing, videoUrl]);

  const isCovered = !shell.dialogs.isInFront(use(InDialog).id);
  useEffect(() => {
    const video = player.current;
    // In the iPhone's app a video that sounds has taken the place of the call's sound.
    if (!isCovered || !video || video.muted || shell.platform.iOSApp) return;
    video.muted = true;
    return () => void (video.muted = false);
  }, [isCovered, shell]);

  // Loads the video again, since only the line may have failed. Closing the dialog would take the video from everybody.
  function tryAgain() {
    setFailed(false);
    player.current?.load();
  }

  return (
    <>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- people's own videos have none */}
      <video
        ref={player}
        aria-label={t('dialog.filemanager.videos.title.syncVideo')}
        controls
        // Each member would see it at a speed of their own.
        controlsList="noplaybackrate"
        playsInline
        preload="metadata"
        hidden={hasFailed}
        vuzix-focus="true"
        onError={() => setFailed(true)}
      />
      {/* The browser's own controls are nameless pictures. */}
      {isHmt1 && !hasFailed && (
        <VoiceCommandChips
          tooltips={[
            [t(`${PLAYER}.play`), () => void player.current?.play().catch(() => {})],
            [t(`${PLAYER}.pause`), () => player.current?.pause()],
          ]}
        />
      )}
      {hasFailed && (
        <ListNotice
          icon="error_outline"
          text={t('dialog.filemanager.videos.error.unreadable')}
          onRetry={videoUrl ? tryAgain : undefined}
        />
      )}
    </>
  );
}
