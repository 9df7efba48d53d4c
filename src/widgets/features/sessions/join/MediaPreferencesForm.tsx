import { useEffect, useState } from 'react';

import type { MediaPreferences } from '../../../../protocol/bridge.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { LatePart } from '../../../../ui/notices/LateContent.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { crowdThatMutes, isNoDevice, isServiceNumberCall, possiblePreferences } from './joinRules.ts';
import type { InvitedCall } from './joinSlice.ts';

const DeviceSelectionDialog = lazyPart(() => import('./DeviceSelectionDialog.tsx'));

/** Whether the call begins with microphone and camera on, and the way to choose them. */
export function MediaPreferencesForm({ call }: { call: InvitedCall }) {
  const { settingsActions, widgetsStore } = useWidgets();
  const { dispatch } = widgetsStore;
  const t = useTexts();
  const settings = useWidgetsState((state) => state.settings);
  const [deviceDialogOpen, setDeviceDialogOpen] = useState(false);
  const { availableDevices, serviceID } = settings;
  const { selectedCamera, selectedMicrophone } = availableDevices;

  // The shell answers with what is plugged in now.
  useEffect(() => dispatch(settingsActions.refreshDevices()), [dispatch, settingsActions]);

  const prefer = (change: Partial<MediaPreferences>) =>
    dispatch(settingsActions.saveMediaPreferences(change));
  const { isAudioMuted, isVideoMuted } = possiblePreferences(settings, call);
  // What had to go off stays off until the person switches it on: a new device doesn't do so.
  useEffect(() => {
    dispatch(settingsActions.saveMediaPreferences({ isAudioMuted, isVideoMuted }));
  }, [dispatch, settingsActions, isAudioMuted, isVideoMuted]);
  const crowd = crowdThatMutes(call);
  // Only a person who was called shows a picture from the start.
  const isCalled = isServiceNumberCall(call, serviceID);
  const hasSender = call.joinInformation?.hasSender === true;

  return (
    <div className="join-devices">
      {crowd > 0 && <p>{t('join.lobby.text.mutedNumParticipants', { '{0}': crowd })}</p>}
      {isCalled && hasSender && <p>{t('join.lobby.text.mutedHasSender')}</p>}
      <Toggle
        negate
        label={t('reusable.devices.select.microphone')}
        detail={selectedMicrophone && selectedMicrophone.label}
        icon={isAudioMuted ? 'mic_off' : 'mic'}
        value={isAudioMuted}
        disabled={isNoDevice(selectedMicrophone)}
        onChange={(isAudioMuted) => prefer({ isAudioMuted })}
      />
      {isCalled && (
        <Toggle
          negate
          label={t('reusable.devices.select.camera')}
          detail={selectedCamera && selectedCamera.label}
          icon={isVideoMuted ? 'videocam_off' : 'videocam'}
          value={isVideoMuted}
          disabled={isNoDevice(selectedCamera) || hasSender}
          onChange={(isVideoMuted) => prefer({ isVideoMuted })}
        />
      )}
      <button type="button" className="button" onClick={() => setDeviceDialogOpen(true)} vuzix-focus="true">
        <Icon name="settings" />
        {t('reusable.devices.label')}
      </button>
      <LatePart>
        {deviceDialogOpen && (
          <DeviceSelectionDialog
            devices={availableDevices}
            onClose={() => setDeviceDialogOpen(false)}
            onRefresh={() => dispatch(settingsActions.refreshDevices())}
            onSave={(choice) => {
              dispatch(settingsActions.saveDevices(choice));
              setDeviceDialogOpen(false);
            }}
          />
        )}
      </LatePart>
    </div>
  );
}
