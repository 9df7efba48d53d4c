import { useEffect } from 'react';

import type { AvailableDevices } from '../../../../protocol/bridge.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { DeviceChoice } from './DeviceChoice.tsx';
import { crowdThatMutes, isNoDevice, isServiceNumberCall, possiblePreferences } from './joinRules.ts';
import type { InvitedCall } from './joinSlice.ts';

type Choice = Pick<AvailableDevices, 'selectedCamera' | 'selectedMicrophone' | 'selectedOutput'>;

/** Which microphone and camera the call begins with, and whether they are on. */
export function MediaPreferencesForm({ call }: { call: InvitedCall }) {
  const { settingsActions, widgetsStore } = useWidgets();
  const { dispatch } = widgetsStore;
  const t = useTexts();
  const settings = useWidgetsState((state) => state.settings);
  const { availableDevices, serviceID } = settings;
  const { selectedCamera, selectedMicrophone, selectedOutput } = availableDevices;

  // The shell answers with what is plugged in now.
  useEffect(() => dispatch(settingsActions.refreshDevices()), [dispatch, settingsActions]);

  const select = (change: Choice) =>
    dispatch(settingsActions.saveDevices({ selectedCamera, selectedMicrophone, selectedOutput, ...change }));
  const { isAudioMuted, isVideoMuted } = possiblePreferences(settings, call);
  const crowd = crowdThatMutes(call);
  const isCalled = isServiceNumberCall(call, serviceID);
  const hasSender = call.joinInformation?.hasSender === true;

  return (
    <div className="join-devices">
      {crowd > 0 && <p>{t('join.lobby.text.mutedNumParticipants', { '{0}': crowd })}</p>}
      {isCalled && hasSender && <p>{t('join.lobby.text.mutedHasSender')}</p>}
      <DeviceChoice
        label={t('reusable.devices.select.microphone')}
        icon={isAudioMuted ? 'mic_off' : 'mic'}
        devices={availableDevices.audioInputDevices}
        selected={selectedMicrophone}
        onSelect={(device) => select({ selectedMicrophone: device })}
        isOn={!isAudioMuted}
        isFixed={isNoDevice(selectedMicrophone)}
        onSwitch={(isOn) => dispatch(settingsActions.saveMediaPreferences({ isAudioMuted: !isOn }))}
      />
      <DeviceChoice
        label={t('reusable.devices.select.camera')}
        icon={isVideoMuted ? 'videocam_off' : 'videocam'}
        devices={availableDevices.videoInputDevices}
        selected={selectedCamera}
        onSelect={(device) => select({ selectedCamera: device })}
        isOn={!isVideoMuted}
        isFixed={isNoDevice(selectedCamera) || hasSender}
        // Only who was called shows a picture from the start.
        onSwitch={
          isCalled
            ? (isOn) => dispatch(settingsActions.saveMediaPreferences({ isVideoMuted: !isOn }))
            : undefined
        }
      />
    </div>
  );
}
