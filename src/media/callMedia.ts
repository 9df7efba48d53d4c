import type { playMedia } from './playMedia.ts';
import type { MediaConfiguration } from './sipConfiguration.ts';

/** Puts a stream's tracks in place of those that the connection sent; without a stream it sends nothing. */
export async function sendStream(connection: RTCPeerConnection, stream: MediaStream | false): Promise<void> {
  const tracks = stream ? stream.getTracks() : [];
  for (const transceiver of connection.getTransceivers()) {
    const track = tracks.find(({ kind }) => kind === transceiver.receiver.track.kind) ?? null;
    transceiver.direction = track ? 'sendrecv' : 'recvonly';
    await transceiver.sender.replaceTrack(track);
  }
}

/** Browsers that can't do it ignore the wish. */
export async function sendKeyFrame(connection: RTCPeerConnection | null): Promise<void> {
  const sender = connection?.getSenders().find(({ track }) => track?.kind === 'video');
  const parameters = sender?.getParameters();
  await sender?.setParameters(parameters!, {
    encodingOptions: parameters!.encodings.map(() => ({ keyFrame: true })),
  });
}

export function enableTracks(
  stream: MediaStream | false,
  kinds: Partial<Record<string, boolean>>,
  isEnabled: boolean,
): void {
  for (const track of stream ? stream.getTracks() : []) if (kinds[track.kind]) track.enabled = isEnabled;
}

export function receivedStream(connection: RTCPeerConnection | null): MediaStream | undefined {
  const tracks = (connection?.getTransceivers() ?? [])
    .filter(({ currentDirection }) => currentDirection?.includes('recv'))
    .map(({ receiver }) => receiver.track);
  return tracks.length ? new MediaStream(tracks) : undefined;
}

/** A picture from afar comes before the own one when both have the same element. */
export function showStreams(
  { elements, media }: MediaConfiguration,
  remote: MediaStream | undefined,
  play: typeof playMedia,
): void {
  if (media.stream) play(elements.in, media.stream);
  if (!remote) return;
  play(elements.out, remote);
  play(elements.audio, remote);
}

/** No last picture stays behind; an element that already shows something else keeps it. */
export function hideStreams({ elements, media }: MediaConfiguration, remote?: MediaStream): void {
  for (const element of [elements.in, elements.out, elements.audio]) {
    const shown = element?.srcObject;
    if (shown && (shown === media.stream || shown === remote)) element.srcObject = null;
  }
}
