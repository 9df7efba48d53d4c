import { useEffect, useState } from 'react';

import type { MediaDeviceEntry } from '../../../protocol/bridge.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { Icon } from '../../../ui/Icon.tsx';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { useValue } from '../../../ui/useValue.ts';
import { NO_CAMERA, NO_MICROPHONE } from '../../core/devices/devices.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { CameraPreview } from './CameraPreview.tsx';
import { createDeviceTrial } from './deviceTrial.ts';
import { MicrophoneLevel } from './MicrophoneLevel.tsx';

import './selectMediaDevices.css';

const optionsOf = (devices: MediaDeviceEntry[]) =>
  devices.map(({ deviceId, label }) => ({ value: deviceId, text: label }));

/** Camera, microphone and speaker, tried out while they are chosen. */
export default function SelectMediaDevices({ close }: DialogProps) {
  const { broadcasts, deviceSettings } = useShell();
  const t = useTexts();
  const [trial] = useState(() => createDeviceTrial(deviceSettings));
  const { devices, camera, microphone, output, opened } = useValue(trial.state);

  useEffect(() => {
    trial.start();
    return trial.end;
  }, [trial]);

  const isOff = camera === NO_CAMERA.deviceId;
  const goesWithout = !opened?.stream && !(isOff && microphone === NO_MICROPHONE.deviceId);

  function save() {
    trial.save();
    broadcasts.send('mediasettings:update', true);
    close();
  }

  return (
    <DialogFrame
      title={t('feature.title.peripheral_settings')}
      className="select-devices"
      actions={
        <>
          <DialogButton onClick={trial.tryAgain}>
            <Icon name="refresh" />
            {t('dialog.selectCamera.button.refresh')}
          </DialogButton>
          <DialogButton variant="contained" onClick={save}>
            {t(goesWithout ? 'dialog.selectCamera.button.goWithout' : 'general.button.save')}
          </DialogButton>
        </>
      }
    >
      <CameraPreview opened={opened} isOff={isOff} />
      {devices && (
        <div className="select-devices-fields">
          <Choice
            label={t('dialog.selectCamera.label.camera')}
            options={optionsOf(devices.videoInputDevices)}
            value={camera}
            onChange={(camera) => trial.choose({ camera })}
          />
          <div>
            <Choice
              label={t('dialog.selectCamera.label.microphone')}
              options={optionsOf(devices.audioInputDevices)}
              value={microphone}
              onChange={(microphone) => trial.choose({ microphone })}
            />
            {opened?.stream?.getAudioTracks().length ? <MicrophoneLevel stream={opened.stream} /> : null}
            {opened?.microphone && opened.microphone !== opened.camera && (
              <p role="alert">{t(`dialog.selectCamera.text.microphone.${opened.microphone}`)}</p>
            )}
          </div>
          {devices.audioOutputDevices.length > 0 && (
            <Choice
              label={t('dialog.selectCamera.label.audioOutput')}
              options={optionsOf(devices.audioOutputDevices)}
              value={output}
              onChange={(output) => trial.choose({ output })}
            />
          )}
        </div>
      )}
    </DialogFrame>
  );
}
