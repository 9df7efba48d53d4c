import type { ArConfig, ArMediaSettings, ArServer, ArStartConfiguration } from '../../../../protocol/ar.ts';
import type { FsInformation, TurnServer } from '../../../../protocol/calls.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { PlatformService } from '../../../app/platform.ts';
import type { WidgetsState } from '../../../app/store/store.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { arSlice } from './arSlice.ts';

type Device = Pick<PlatformService, 'getIphoneHardwareVersion' | 'getOSVersion'>;

function settingsFor({ ios }: ArConfig, device: Device): ArMediaSettings | undefined {
  const [major, minor] = (device.getOSVersion() ?? '').split('.').map(Number);
  const forSystem = minor === undefined ? undefined : ios?.[`${major ?? 0}.${minor}`];
  return forSystem ? (forSystem[device.getIphoneHardwareVersion()] ?? forSystem.default) : ios?.default;
}

/** The media settings with which this device runs the AR view. */
export function getArDeviceConfig(state: WidgetsState, device: Device): ArMediaSettings {
  const { config } = arSlice.of(state);
  if (config) return settingsFor(config, device) ?? {};
  return { EXCLUDED_CODECS: state.settings.fsInformation?.excludedCodecs ?? [] };
}

function splitServerUrl(url = '') {
  const parts = url.split(':');
  return { Hostname: parts.slice(0, 2).join(':'), Port: url ? parts[2] : '' };
}

function arServer({ URL, USER, PASSWORD }: Partial<TurnServer>): ArServer {
  const { Hostname, Port } = splitServerUrl(URL);
  return { Hostname, Username: USER, Password: PASSWORD, Port };
}

export function arStartConfiguration(
  state: WidgetsState,
  server: FsInformation,
  device: Device,
): ArStartConfiguration {
  const { call, currentParticipant } = conferenceSlice.of(state);
  const { BITRATE, RESOLUTION, FRAMERATE, EXCLUDED_CODECS } = getArDeviceConfig(state, device);
  return {
    Freeswitch: {
      Hostname: server.fsHostName,
      Username: server.userName,
      Password: server.password,
      Port: server.sipPort,
    },
    TurnServers: (server.turnServers ?? []).map(arServer),
    StunServers: (server.stunServers ?? []).map(arServer),
    IceTimeout: server.iceTimeout,
    AudioRoomNumber: Number(call.sip.rooms.audio),
    VideoRoomNumber: Number(call.sip.rooms.video),
    Bitrate: BITRATE,
    Resolution: RESOLUTION,
    Framerate: FRAMERATE,
    ExcludedCodecs: EXCLUDED_CODECS,
    isAudioMuted: currentParticipant.live.audio.muted,
    AppServer: { Hostname: state.settings.host ?? '' },
    secret: uuid(),
  };
}
