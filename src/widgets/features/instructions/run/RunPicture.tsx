import { useState } from 'react';

import type { MediaFile } from '../../../../protocol/files.ts';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { ViewerModal } from '../../../../ui/files/ViewerModal.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { VoiceHint } from '../../../../ui/voice/VoiceCommandChips.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

import './runPicture.css';

interface RunPictureProps {
  file: MediaFile;
  maxHeight: string;
  voiceControlActive: boolean;
}

/** A picture in the page; a press shows it in the viewer. */
export function RunPicture({ file, maxHeight, voiceControlActive }: RunPictureProps) {
  const t = useTexts();
  const { server, isHmt1 } = useKit();
  const phrase = t('instructions.run.step.annyang.files.image.open');
  const [isOpen, setOpen] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  if (hasFailed) {
    return (
      <ListNotice
        icon="broken_image"
        text={t('instructions.run.fileError')}
        onRetry={() => setFailed(false)}
      />
    );
  }
  return (
    <>
      <button
        type="button"
        className="run-picture"
        aria-label={phrase}
        onClick={() => setOpen(true)}
        onContextMenu={(event) => event.preventDefault()}
        vuzix-focus="true"
      >
        <img
          src={fileAddress(server, file.id)}
          alt=""
          style={{ maxHeight }}
          onError={() => setFailed(true)}
        />
        {isHmt1 && <VoiceHint phrase={phrase} />}
      </button>
      {isOpen && (
        <ViewerModal files={[file]} close={() => setOpen(false)} voiceControlActive={voiceControlActive} />
      )}
    </>
  );
}
