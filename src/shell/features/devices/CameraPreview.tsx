/*
 * Shows the stream of the opened devices and lays over it whatever explains a missing picture: a
 * loader while the answer is awaited, an icon when no camera is chosen, or an alert naming the
 * trouble.
 */
import type { OpenedDevices } from '../../../media/openDevices.ts';
import { CameraPicture } from '../../../ui/CameraPicture.tsx';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

/** The camera's moving picture, or in words why there is none. */
export function CameraPreview({ opened, isOff }: { opened: OpenedDevices | null; isOff: boolean }) {
  // When camera and microphone have the same trouble, one text covers both: two times "refused"
  // gives the key ending in `both.refused`, while a busy camera alone gives `camera.busy`.
  const t = useTexts();
  return (
    <CameraPicture stream={opened?.stream ?? null} className="camera-preview" videoId="preview-video">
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
    </CameraPicture>
  );
}
