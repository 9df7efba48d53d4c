import {
  NO_CAMERA_ID,
  NOT_CONNECTED_ID,
  type MediaConstraintsUpdate,
  type MediaDeviceEntry,
} from '../../../protocol/bridge.ts';
import type { DeviceChange, MediaType } from '../../../protocol/conference.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { borrowDevices } from '../../core/devices/borrowDevices.ts';
import { isFacing } from '../../core/devices/facingMode.ts';
import { isQualityClass, type ConnectionType } from '../../core/devices/quality.ts';
import type { Shell } from '../../core/shell.ts';
import type { RemoteChoice } from '../remoteSettings/remoteSettings.ts';
import { followDevices } from './prepareCall.ts';

type Needs = Pick<
  Shell,
  | 'broadcasts'
  | 'callControl'
  | 'detectDevices'
  | 'deviceSettings'
  | 'facingMode'
  | 'logger'
  | 'platform'
  | 'qosProvider'
  | 'rcMessenger'
  | 'storage'
  | 'texts'
  | 'toast'
>;

/** Tells the conference screen what to capture with. Devices that others choose hold for this call only. */
export function feedDevices(shell: Needs, signal: AbortSignal) {
  const { broadcasts, callControl, deviceSettings, facingMode, logger, qosProvider, rcMessenger, storage } =
    shell;
  const { data } = storage;
  /** The side of the camera that the person has chosen, while the call uses the one that another member has chosen. */
  let ownFacing: string | undefined;
  /** The same for the quality. It is empty if the line had not been measured yet. */
  let ownQuality: ConnectionType | undefined;
  let isMeasured = Boolean(qosProvider.getConnectionType());

  const send = (update: MediaConstraintsUpdate) => rcMessenger.send('settings:media-constraints', update);

  /** The constraints are made last, without the devices that are gone. */
  async function sendWithDevices(
    form: (all: ReturnType<typeof deviceSettings.constraints>) => MediaConstraintsUpdate,
  ) {
    try {
      await followDevices(shell);
      const availableDevices = await deviceSettings.deviceList();
      if (!signal.aborted) send({ ...form(deviceSettings.constraints()), availableDevices });
    } catch (error) {
      logger.error(error);
      // Lent devices must come back also without a list.
      if (shell.platform.android && !signal.aborted) send(deviceSettings.constraints());
    }
  }
  const sendAll = () => void sendWithDevices((all) => all);

  /** Android's screen takes back the devices that it has lent only when it hears its settings again. */
  const returnDevices = () => shell.platform.android && sendAll();

  const facingInForce = () => (facingMode.isFrontFacing() ? 'user' : 'environment');

  /** Tells whether that is a change. */
  function chooseDevice(type: MediaType, { deviceId, label }: MediaDeviceEntry): boolean {
    if (!deviceId || typeof deviceId !== 'string') return false;
    const current = type === 'video' ? storage.getSelectedCamera() : storage.getSelectedMicrophone();
    if (type === 'video' && facingMode.isUsingFacingMode() && isFacing(deviceId)) {
      const hasNone = current && current.deviceId === NO_CAMERA_ID;
      const facing = facingInForce();
      if (deviceId === facing && !hasNone) return false;
      ownFacing ??= facing;
      facingMode.setFacingMode(deviceId);
      if (hasNone) data.tempSelectedCamera = { deviceId, label };
      void sendWithDevices(({ mediaConstraints }) => ({ mediaConstraints }));
      return true;
    }
    if (current && current.deviceId === deviceId) return false;
    data[type === 'video' ? 'tempSelectedCamera' : 'tempSelectedMicrophone'] = { deviceId, label };
    void sendWithDevices(({ mediaConstraints }) => ({
      mediaConstraints: { [type]: mediaConstraints[type] },
    }));
    return true;
  }

  function sendQuality(type: ConnectionType) {
    const { audio, video } = deviceSettings.constraints().mediaConstraints;
    send({ mediaConstraints: { video, audio }, connectionQuality: type });
  }

  function changeQuality(type: unknown) {
    if (!isQualityClass(type)) return void returnDevices();
    ownQuality ??= qosProvider.getConnectionType();
    isMeasured = true;
    qosProvider.setConnectionType(type);
    sendQuality(type);
  }

  /** The conference screen doesn't hear call messages, so it has not let go of its devices yet. */
  function changeQualityFromAfar(type: unknown) {
    if (!isQualityClass(type)) return;
    borrowDevices(shell);
    changeQuality(type);
  }

  function changeCamera({ isUsingFacingMode, selectedCamera, selectedFacingMode = '' }: RemoteChoice) {
    // The side comes with every choice, also with that of a microphone: alone it opens no camera that is off.
    const isSideOnly = isUsingFacingMode && !(selectedCamera && isFacing(selectedCamera.deviceId));
    if (isSideOnly && selectedFacingMode === facingInForce()) return;
    const camera = isSideOnly ? { deviceId: selectedFacingMode, label: '' } : selectedCamera;
    if (camera && chooseDevice('video', camera)) borrowDevices(shell);
  }

  function changeMicrophone({ selectedMicrophone: microphone }: RemoteChoice) {
    if (!microphone) return;
    if (microphone.deviceId === NOT_CONNECTED_ID) return callControl.disconnectFromAudioCall();
    if (chooseDevice('audio', microphone)) borrowDevices(shell);
    if (!callControl.isAudioConnected()) callControl.connectToAudioCall();
  }

  function forgetChoices() {
    data.tempSelectedCamera = data.tempSelectedMicrophone = '';
    if (ownFacing) facingMode.setFacingMode(ownFacing);
    const quality = ownQuality === '' ? qosProvider.getTestResults()?.resultConnectionType : ownQuality;
    if (isQualityClass(quality)) qosProvider.setConnectionType(quality);
    ownQuality = undefined;
  }

  const during = { signal };
  broadcasts.on(
    'mediasettings:update',
    (hasDevices) => {
      if (!hasDevices) {
        ownQuality = undefined;
        return send(deviceSettings.constraints());
      }
      ownFacing = undefined;
      // The picture is switched on again now, and would open the former camera.
      if (shell.platform.android) send(deviceSettings.constraints());
      sendAll();
    },
    during,
  );
  broadcasts.on('PERIPHERAL_SETTINGS:DIALOG:REJECT', returnDevices, during);
  broadcasts.on('remoteSettings:changeQuality', ({ qualityId }) => changeQualityFromAfar(qualityId), during);
  broadcasts.on('remoteSettings:changeCamera', changeCamera, during);
  broadcasts.on('remoteSettings:changeMicrophone', changeMicrophone, during);
  broadcasts.on(
    'callControl:MESSAGE:conference',
    ({ body }) => {
      const { action, quality } = fieldsOf(body);
      if (action === 'REMOTEQUALITY') changeQualityFromAfar(fieldsOf(quality).id);
    },
    during,
  );
  // The first speed test sets the class in force, and may have begun before the call.
  const forgetTests = qosProvider.progress.watch(() => {
    if (isMeasured || !qosProvider.getTestResults()) return;
    isMeasured = true;
    borrowDevices(shell);
    sendQuality(qosProvider.getConnectionType());
  });
  signal.addEventListener('abort', forgetTests);
  // A tab that closes ends its call, but not `signal`.
  broadcasts.on('callControl:callEnded', forgetChoices, during);
  forgetChoices();
  signal.addEventListener('abort', forgetChoices);

  return {
    sendAll,
    /** Sound and picture don't wait for the list of devices. */
    sendAtOnce() {
      send(deviceSettings.constraints());
      sendAll();
    },
    changeQuality,
    changeDevice({ type, deviceId, label }: DeviceChange) {
      // The screen's word for "any" or "none" is nobody's choice.
      const isChoice = deviceId !== 'default' || label;
      if (!isChoice || !chooseDevice(type === 'video' ? 'video' : 'audio', { deviceId, label }))
        returnDevices();
    },
  };
}
