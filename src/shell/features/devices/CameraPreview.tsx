import { useEffect, useRef } from 'react';

import type { OpenedDevices } from '../../../media/openDevices.ts';
import { Icon } from '../../../ui/Icon.tsx';
import { Loader } from '../../../ui/Loader.tsx';
import { useTexts } from '../../core/useTexts.ts';

/** The camera's moving picture, or in words why there is none. */
export function CameraPreview({ opened, isOff }: { opened: OpenedDevices | null; isOff: boolean }) {
  const t = useTexts();
  const video = useRef<HTMLVideoElement>(null);
  const stream = opened?.stream ?? null;
  const hasPicture = stream !== null && stream.getVideoTracks().length > 0;

  useEffect(() => {
    if (video.current) video.current.srcObject = hasPicture ? stream : null;
  }, [stream, hasPicture]);

  return (
    <div className="camera-preview">
      <video id="preview-video" ref={video} muted autoPlay playsInline hidden={!hasPicture} />
      {!opened && !isOff && (
        <div className="camera-preview-question">
          <Loader size="small" />
          <p>{t('dialog.selectCamera.text.allow')}</p>
        </div>
      )}
      {isOff && <Icon name="videocam_off" size={64} label={t('dialog.selectCamera.option.noCamera')} />}
      {opened?.camera && (
        <>
          <Icon name="videocam_off" size={48} />
          <p role="alert">
            {t(
              `dialog.selectCamera.text.${opened.camera === opened.microphone ? 'both' : 'camera'}.${opened.camera}`,
            )}
          </p>
        </>
      )}
    </div>
  );
}
