import { openDevices } from '../../../../media/openDevices.ts';
import { openPatiently } from '../../../../media/openPatiently.ts';
import { stopTracks } from '../../../../media/streams.ts';
import { NO_CAMERA_ID, NO_MICROPHONE_ID } from '../../../../protocol/bridge.ts';
import type { DeviceCheckResult } from '../../../../protocol/connectionTest.ts';
import { verdictOf } from './verdict.ts';

/** How this host opens and lists its devices; a page that is not secure has none. */
export type HostDevices = Pick<MediaDevices, 'enumerateDevices' | 'getUserMedia'> | undefined;

/** In ms. The person has to find the browser's question first. */
const TIME_TO_ANSWER = 30_000;

/** Asks for all kinds at once. Until the person agrees, devices have neither id nor label. */
export async function askForDevices(
  devices: HostDevices,
  { camera, microphone }: { camera: boolean; microphone: boolean },
  signal: AbortSignal,
): Promise<void> {
  const wanted = { camera: camera ? '' : NO_CAMERA_ID, microphone: microphone ? '' : NO_MICROPHONE_ID };
  const ask = async (end: AbortSignal) => {
    const { stream } = await openDevices(wanted, end, devices);
    if (stream) stopTracks(stream);
  };
  await verdictOf(ask, undefined, signal, TIME_TO_ANSWER);
}

export async function listDevices(
  devices: HostDevices,
  kind: MediaDeviceKind,
  signal: AbortSignal,
): Promise<MediaDeviceInfo[]> {
  if (!devices?.enumerateDevices) {
    console.error('enumerateDevices() not supported.');
    return [];
  }
  const known = await verdictOf(() => devices.enumerateDevices(), [], signal);
  return known.filter((device) => device.kind === kind);
}

/** Whether each camera, or each microphone, opens with the constraint. */
export async function checkDevices(
  devices: HostDevices,
  kind: 'video' | 'audio',
  constraint: MediaStreamConstraints,
  signal: AbortSignal,
): Promise<DeviceCheckResult[]> {
  const found = await listDevices(devices, `${kind}input`, signal);
  const opens = (deviceId: string) => async (end: AbortSignal) => {
    const wanted = constraint[kind];
    const only = { ...(typeof wanted === 'object' && wanted), deviceId: { exact: deviceId } };
    const ask = (all: MediaStreamConstraints) => devices!.getUserMedia(all);
    const stream = await openPatiently(ask, { ...constraint, [kind]: only }, () => end.throwIfAborted());
    // A stream that comes too late to count is stopped, too.
    stopTracks(stream);
    return !end.aborted;
  };
  return Promise.all(
    found.map(async ({ deviceId, label }) => ({
      State: await verdictOf(opens(deviceId), false, signal),
      Constraint: { ...constraint, deviceId, deviceLable: label },
    })),
  );
}
