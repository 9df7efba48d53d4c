import { NOT_CONNECTED_ID, type AvailableDevices, type SelectedDevices } from '../../../protocol/bridge.ts';
import type { Party } from '../../../protocol/connection.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { isMissing } from '../../../shared/rules/missingDevice.ts';
import { state } from '../../../shared/state.ts';
import type { QualityStep } from '../../core/devices/quality.ts';
import type { Shell } from '../../core/shell.ts';
import { BOTH_KINDS, covers, kindsOf, readChoice, readDevices, type DeviceKind } from './rules.ts';

export type TorchStatus = 'on' | 'off';
export type RemoteChoice = SelectedDevices &
  Pick<AvailableDevices, 'isUsingFacingMode' | 'selectedFacingMode'>;
export interface RemoteRequest {
  devices: DeviceKind[];
  from: Party;
}

type Body = Record<string, unknown>;

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    'remoteSettings:senderQuality': { quality: unknown };
    'remoteSettings:senderDevices': { devices: AvailableDevices };
    'remoteSettings:changeQuality': { qualityId: unknown };
    'remoteSettings:changeCamera': RemoteChoice;
    'remoteSettings:changeMicrophone': RemoteChoice;
    'remoteSettings:remoteSnapshot': void;
    'remoteSettings:cancelRemoteSnapshot': void;
    'remoteSettings:showPermissionRequest': RemoteRequest;
    /** The person has let this member choose their devices. */
    'remoteSettings:granted': Pick<Party, 'id'>;
    'remoteSettings:remoteFlashlightInformation': Body;
    'remoteSettings:remoteFlashlightToggle': Body;
    'remoteSettings:remoteFlashlightToggleStatus': Body;
  }
}

type Needs = Pick<
  Shell,
  'broadcasts' | 'callControl' | 'deviceSettings' | 'qosProvider' | 'rcMessenger' | 'sessionControl'
>;

/** Lets members who watch set the sender's quality and, with the sender's consent, camera and microphone. */
export function createRemoteSettings({
  broadcasts,
  callControl,
  deviceSettings,
  qosProvider,
  rcMessenger,
  sessionControl,
}: Needs) {
  /** What the sender has granted this client. */
  const granted = state<DeviceKind[]>([]);
  /** What this client has granted, by requester. */
  const grants = new Map<string, DeviceKind[]>();
  let isSnapshotPending = false;
  /** The id of the member who showed a picture last, also while it is missing. */
  const lastSender = state('');

  const send = (action: string, fields?: object) =>
    callControl.sendBroadcastCallMessage('remoteSettings', 'MESSAGE', { action, ...fields });
  const hasAccess = () => covers(granted.get(), BOTH_KINDS);
  const sendSenderQuality = () => send('SENDERQUALITY', { quality: qosProvider.getConnectionType() });
  const forgetAccess = () => granted.set([]);

  function getSenderDevices() {
    if (hasAccess()) send('GETSENDERDEVICES');
  }

  async function sendSenderDevices(isAudioConnected = callControl.isAudioConnected()) {
    try {
      const devices = await deviceSettings.deviceList();
      if (!isAudioConnected) devices.selectedMicrophone = devices.audioInputDevices.at(-1);
      const muted = { camera: callControl.isVideoMuted(), microphone: callControl.isAudioMuted() };
      send('SENDERDEVICES', { devices, muted });
    } catch {
      console.error('### remotesettings could not refresh devices');
    }
  }

  const asSender: Record<string, (body: Body, from: Party) => void> = {
    GETSENDERQUALITY: sendSenderQuality,
    SETREMOTEQUALITY({ quality }) {
      broadcasts.send('remoteSettings:changeQuality', { qualityId: fieldsOf(quality).id });
      sendSenderQuality();
    },
    GETSENDERDEVICES(_, from) {
      if (covers(grants.get(from.id), BOTH_KINDS)) void sendSenderDevices();
    },
    SETREMOTEDEVICES({ devices }, from) {
      if (!covers(grants.get(from.id), BOTH_KINDS)) return;
      const choice = readChoice(devices);
      broadcasts.send('remoteSettings:changeCamera', choice);
      broadcasts.send('remoteSettings:changeMicrophone', choice);
      // The audio session follows a moment later.
      const microphone = choice.selectedMicrophone;
      void sendSenderDevices(microphone ? microphone.deviceId !== NOT_CONNECTED_ID : undefined);
    },
    CHECKPERMISSIONS(body, from) {
      const devices = kindsOf(body.devices);
      if (covers(grants.get(from.id), devices)) send('PERMISSIONS', { devices, assignee: from });
    },
    PERMISSIONREQUEST(body, from) {
      const devices = kindsOf(body.devices);
      if (devices.length === 0) return;
      if (covers(grants.get(from.id), devices)) send('PERMISSIONS', { devices, assignee: from });
      else broadcasts.send('remoteSettings:showPermissionRequest', { devices, from });
    },
    REMOTESNAPSHOT: () => broadcasts.send('remoteSettings:remoteSnapshot'),
  };

  const asWatcher: typeof asSender = {
    PERMISSIONS({ devices, assignee }) {
      if (fieldsOf(assignee).id !== callControl.getCurrentUserOrId().id) return;
      granted.set(kindsOf(devices));
      getSenderDevices();
    },
    REMOTESNAPSHOT: () => (isSnapshotPending = false),
  };

  const asAnybody: typeof asSender = {
    SENDERQUALITY: ({ quality }) => broadcasts.send('remoteSettings:senderQuality', { quality }),
    SENDERDEVICES({ devices }) {
      if (hasAccess()) broadcasts.send('remoteSettings:senderDevices', { devices: readDevices(devices) });
    },
    CAMERACLAIMED: forgetAccess,
    CANCELREMOTESNAPSHOT() {
      if (isSnapshotPending) broadcasts.send('remoteSettings:cancelRemoteSnapshot');
      isSnapshotPending = false;
    },
    remoteFlashlightInformation: (body) =>
      broadcasts.send('remoteSettings:remoteFlashlightInformation', body),
    toggleRemoteFlashLight: (body) => broadcasts.send('remoteSettings:remoteFlashlightToggle', body),
    remoteFlashlightToggleStatus: (body) =>
      broadcasts.send('remoteSettings:remoteFlashlightToggleStatus', body),
  };

  callControl.registerForMessage('remoteSettings');
  broadcasts.on('callControl:MESSAGE:remoteSettings', ({ body, from }) => {
    const fields = fieldsOf(body);
    // A member whose camera is missing counts as the sender, too: they can be given another one.
    const isSender = !callControl.isVideoMuted() || isMissing(sessionControl.live.get().video.device);
    const reactions = { ...asAnybody, ...(isSender ? asSender : asWatcher) };
    const { action } = fields;
    if (typeof action === 'string' && Object.hasOwn(reactions, action)) reactions[action]?.(fields, from);
  });
  broadcasts.on('callControl:cameraClaimed', () => send('CAMERACLAIMED'));
  // A take-over in the conference screen comes without a call message.
  sessionControl.live.watch(() => {
    const next = sessionControl.live.get().sender;
    if (!next || next === lastSender.get()) return;
    lastSender.set(next);
    forgetAccess();
  });
  // Whoever leaves the call, as by a reload, has forgotten their consent when they come back.
  callControl.members.watch(() => {
    const sender = lastSender.get();
    if (sender && !callControl.getCallMembers().some(({ id }) => id === sender)) forgetAccess();
  });

  return {
    granted: { get: granted.get, watch: granted.watch },
    lastSender: { get: lastSender.get, watch: lastSender.watch },
    getSenderQuality: () => send('GETSENDERQUALITY'),
    getSenderDevices,
    setRemoteQuality: (quality: QualityStep) => send('SETREMOTEQUALITY', { quality }),
    setRemoteDevices: (devices: RemoteChoice) => send('SETREMOTEDEVICES', { devices }),

    triggerRemoteSnapshot() {
      send('REMOTESNAPSHOT');
      isSnapshotPending = true;
    },
    cancelRemoteSnapshot: () => send('CANCELREMOTESNAPSHOT'),

    toggleRemoteFlashLight: () => send('toggleRemoteFlashLight'),
    sendRemoteFlashlightInformation: (available: boolean, status: TorchStatus) =>
      send('remoteFlashlightInformation', { available, status }),
    sendRemoteFlashlightToggleStatus: (toggleSuccessful: boolean, status?: TorchStatus) =>
      send('remoteFlashlightToggleStatus', { toggleSuccessful, status }),

    /** A sender who has granted them before says so again. */
    remoteCheckPermissions(devices: DeviceKind[]) {
      if (callControl.getCallID())
        send('CHECKPERMISSIONS', { devices, assignee: callControl.getCurrentUserOrId() });
    },
    requestPermissions: (devices: DeviceKind[]) => send('PERMISSIONREQUEST', { devices }),
    acceptPermissions(devices: DeviceKind[], assignee: Party) {
      grants.set(assignee.id, devices);
      send('PERMISSIONS', { devices, assignee });
      // The conference screen has a dialog for the same devices.
      if (covers(devices, BOTH_KINDS)) rcMessenger.send('conference:remote-access', { id: assignee.id });
    },
    /** The conference screen has asked the person for the same. */
    noteGrant({ id, isGranted }: { id: string; isGranted: boolean }) {
      if (isGranted) {
        grants.set(id, [...BOTH_KINDS]);
        broadcasts.send('remoteSettings:granted', { id });
      } else if (grants.delete(id)) {
        send('PERMISSIONS', { devices: [], assignee: { id } });
      }
    },
    clearPermissions() {
      forgetAccess();
      grants.clear();
      isSnapshotPending = false;
    },
  };
}
