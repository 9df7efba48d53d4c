import { useState } from 'react';

import type { AvailableDevices, SelectedDevices } from '../../../../protocol/bridge.ts';
import { CameraPicture } from '../../../../ui/CameraPicture.tsx';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { isNarrow, usePreview } from './usePreview.ts';

import './deviceSelection.css';

interface Props {
  /** Empty until the shell has answered. */
  devices: Partial<AvailableDevices>;
  onClose(): void;
  onRefresh(): void;
  onSave(choice: SelectedDevices): void;
}

const KINDS = [
  { choice: 'selectedCamera', list: 'videoInputDevices', label: 'camera', icon: 'videocam' },
  { choice: 'selectedMicrophone', list: 'audioInputDevices', label: 'microphone', icon: 'mic' },
  { choice: 'selectedOutput', list: 'audioOutputDevices', label: 'audioOutput', icon: 'volume_up' },
] as const;

/** Camera, microphone and speaker for the coming call, with the chosen camera's picture. */
export default function DeviceSelectionDialog({ devices, onClose, onRefresh, onSave }: Props) {
  const { platformService } = useWidgets();
  const t = useTexts();
  const { width, height } = useWindowSize();
  const [picked, setPicked] = useState<{ among: object; choice: SelectedDevices }>();
  const [attempt, setAttempt] = useState(0);

  // A new list begins with what the shell has selected.
  const { selectedCamera, selectedMicrophone, selectedOutput } =
    picked?.among === devices ? picked.choice : devices;
  const choice = { selectedCamera, selectedMicrophone, selectedOutput };
  // The iOS app captures in the shell's window, and its system chooses the sound's way.
  const isIOSApp = platformService.isIOSApp();
  const kinds = (isIOSApp ? KINDS.slice(0, 1) : KINDS).filter(({ list }) => devices[list]?.length);
  const preview = usePreview(selectedCamera && !isIOSApp ? selectedCamera.deviceId : undefined, attempt);

  function refresh() {
    if (preview.error) setAttempt(attempt + 1);
    onRefresh();
  }

  return (
    <DialogWindow
      fullScreen={isNarrow(width) || height <= 420 || platformService.isMobile()}
      onClose={onClose}
    >
      {platformService.isAndroid() && <div className="noxa-1969-android-video-freeze-workaround" />}
      <DialogFrame
        title={t('reusable.devices.title')}
        onClose={onClose}
        className="device-selection"
        actions={
          <>
            <DialogButton disabled={preview.loading} onClick={refresh}>
              <Icon name="refresh" />
              {t('reusable.devices.button.refresh')}
            </DialogButton>
            <DialogButton
              variant="contained"
              disabled={preview.loading || kinds.length === 0}
              onClick={() => onSave(choice)}
            >
              {t('reusable.devices.button.save')}
            </DialogButton>
          </>
        }
      >
        {kinds.length === 0 ? <Loader size="small" /> : !isIOSApp && <Preview {...preview} />}
        <div className="device-selection-fields">
          {kinds.map(({ choice: kind, list, label, icon }) => (
            <Choice
              key={kind}
              label={t(`reusable.devices.select.${label}`)}
              icon={icon}
              aria-invalid={kind === 'selectedCamera' && preview.error}
              options={(devices[list] ?? []).map((device) => ({
                value: device.deviceId,
                text: device.label,
              }))}
              value={(choice[kind] || undefined)?.deviceId ?? ''}
              onChange={(id) => {
                const device = devices[list]?.find(({ deviceId }) => deviceId === id);
                setPicked({ among: devices, choice: { ...choice, [kind]: device } });
              }}
            />
          ))}
        </div>
      </DialogFrame>
    </DialogWindow>
  );
}

function Preview({ stream, loading, error }: ReturnType<typeof usePreview>) {
  return (
    <CameraPicture stream={stream} className="device-selection-preview">
      {loading && <Loader size="small" />}
      {!loading && !stream && <Icon name={error ? 'error' : 'videocam_off'} size={64} />}
    </CameraPicture>
  );
}
