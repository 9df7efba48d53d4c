import { useEffect, useEffectEvent, useState } from 'react';

import type { MediaDeviceEntry } from '../../../protocol/bridge.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { useCallEnd } from '../../components/useCallEnd.ts';
import { borrowDevices } from '../../core/devices/borrowDevices.ts';
import { NO_CAMERA, NO_MICROPHONE } from '../../core/devices/devices.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { muteOwnMedia } from '../collaboration/ownPicture.ts';
import { CameraPreview } from './CameraPreview.tsx';
import { createDeviceTrial, type DeviceChanges } from './deviceTrial.ts';

import './selectMediaDevices.css';

const optionsOf = (devices: MediaDeviceEntry[]) =>
  devices.map(({ deviceId, label }) => ({ value: deviceId, text: label }));

/** Camera, microphone and speaker, tried out while they are chosen. */
export default function SelectMediaDevices({ close, cancel }: DialogProps<object, DeviceChanges | void>) {
  const shell = useShell();
  const { broadcasts, callControl, platform, storage } = shell;
  const t = useTexts();
  const [trial] = useState(() => createDeviceTrial(shell));
  const { devices, camera, microphone, output, opened } = useValue(trial.state);

  useEffect(() => {
    borrowDevices(shell);
    const giveBack = shell.platform.android ? muteOwnMedia(shell) : undefined;
    trial.start();
    return () => {
      trial.end();
      giveBack?.();
    };
  }, [shell, trial]);
  // The start asks until it has an answer, whatever becomes of a call that comes meanwhile.
  const [isInCall] = useState(() => callControl.getCallID() !== '');
  useCallEnd(() => isInCall && cancel());

  const isOff = camera === NO_CAMERA.deviceId;
  // An iPhone shows no preview, and routes the sound itself.
  const isTried = !platform.iOS;
  const goesWithout = isTried && !opened?.stream && !(isOff && microphone === NO_MICROPHONE.deviceId);

  function save() {
    // The conference screen opens the devices as soon as it hears of them.
    trial.end();
    const changes = trial.save();
    broadcasts.send('mediasettings:update', true);
    close(changes);
  }

  // The start opens no page before it has this answer. A person who has accepted a call, or whose number somebody has
  // entered, goes on with what is chosen by now.
  const [isAtStart] = useState(() => !storage.states.appReady);
  const takeCall = useEffectEvent(save);
  useEffect(() => {
    if (!isAtStart) return;
    // The call began while this dialog was on its way: nothing could be chosen yet.
    if (isInCall || callControl.isServiceRequested()) return close();
    const life = new AbortController();
    broadcasts.on('callControl:callEstablished', () => takeCall(), life);
    broadcasts.on('callControl:serviceSessionRequested', () => takeCall(), life);
    return () => life.abort();
  }, [broadcasts, callControl, close, isAtStart, isInCall]);

  return (
    <DialogFrame
      title={t('feature.title.peripheral_settings')}
      className="select-devices"
      onClose={isInCall ? cancel : undefined}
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
      {isTried && <CameraPreview opened={opened} isOff={isOff} />}
      {platform.android && <div className="noxa-1969-android-video-freeze-workaround" />}
      {devices && (
        <div className="select-devices-fields">
          <Choice
            label={t('dialog.selectCamera.label.camera')}
            options={optionsOf(devices.videoInputDevices)}
            value={camera}
            onChange={(camera) => trial.choose({ camera })}
          />
          {isTried && (
            <div>
              <Choice
                label={t('dialog.selectCamera.label.microphone')}
                options={optionsOf(devices.audioInputDevices)}
                value={microphone}
                onChange={(microphone) => trial.choose({ microphone })}
              />
              {opened?.microphone && opened.microphone !== opened.camera && (
                <p role="alert">{t(`dialog.selectCamera.text.microphone.${opened.microphone}`)}</p>
              )}
            </div>
          )}
          {isTried && devices.audioOutputDevices.length > 0 && (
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
