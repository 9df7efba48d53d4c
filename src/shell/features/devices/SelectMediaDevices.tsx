import { useEffect, useState } from 'react';

import { DialogTitle } from '../../../ui/dialogs/DialogTitle.tsx';
import { Icon } from '../../../ui/Icon.tsx';
import { useValue } from '../../../ui/useValue.ts';
import { NO_CAMERA, NO_MICROPHONE } from '../../core/devices/devices.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';
import { CameraPreview } from './CameraPreview.tsx';
import { DeviceSelect } from './DeviceSelect.tsx';
import { createDeviceTrial } from './deviceTrial.ts';
import { MicrophoneLevel } from './MicrophoneLevel.tsx';

import './selectMediaDevices.css';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    'mediasettings:update': true;
  }
}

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
    <div className="select-devices">
      <div className="select-devices-content">
        <DialogTitle>{t('feature.title.peripheral_settings')}</DialogTitle>
        <CameraPreview opened={opened} isOff={isOff} />
        {devices && (
          <div className="select-devices-fields">
            <DeviceSelect
              label={t('dialog.selectCamera.label.camera')}
              devices={devices.videoInputDevices}
              value={camera}
              onChange={(camera) => trial.choose({ camera })}
            />
            <DeviceSelect
              label={t('dialog.selectCamera.label.microphone')}
              devices={devices.audioInputDevices}
              value={microphone}
              onChange={(microphone) => trial.choose({ microphone })}
            >
              {opened?.stream?.getAudioTracks().length ? <MicrophoneLevel stream={opened.stream} /> : null}
              {opened?.microphone && opened.microphone !== opened.camera && (
                <p role="alert">{t(`dialog.selectCamera.text.microphone.${opened.microphone}`)}</p>
              )}
            </DeviceSelect>
            {devices.audioOutputDevices.length > 0 && (
              <DeviceSelect
                label={t('dialog.selectCamera.label.audioOutput')}
                devices={devices.audioOutputDevices}
                value={output}
                onChange={(output) => trial.choose({ output })}
              />
            )}
          </div>
        )}
      </div>
      <div className="select-devices-actions">
        <button type="button" className="button" onClick={trial.tryAgain}>
          <Icon name="refresh" />
          {t('dialog.selectCamera.button.refresh')}
        </button>
        <button type="button" className="button is-primary" onClick={save}>
          {t(goesWithout ? 'dialog.selectCamera.button.goWithout' : 'general.button.save')}
        </button>
      </div>
    </div>
  );
}
