/** The iOS app's own real-time media. It draws each picture behind the shell's page, where its element stands. */
export interface IosMedia {
  getUserMedia(constraints?: MediaStreamConstraints): Promise<MediaStream>;
  observeVideo(element: HTMLMediaElement): void;
  refreshVideos(): void;
}

/** Its statistics are a list of these. */
export interface NativeStatistic {
  id: string;
  type: string;
  names(): string[];
  stat(name: string): string | undefined;
}

/** Its connections know streams, and no transceivers. */
type NativeConnection = RTCPeerConnection & { getRemoteStreams?(): MediaStream[] };

/** From the shell's window and from its frame alike. */
export function iosMedia(): IosMedia {
  const { cordova } = parent as { cordova?: { plugins?: { iosrtc?: IosMedia } } };
  if (!cordova?.plugins?.iosrtc) throw new Error('This app has no real-time media.');
  return cordova.plugins.iosrtc;
}

export const remoteStreamsOf = (connection: NativeConnection | null): MediaStream[] =>
  connection?.getRemoteStreams?.() ?? [];

export async function nativeStatistics(connection: RTCPeerConnection): Promise<NativeStatistic[]> {
  const report: unknown = await connection.getStats();
  return Array.isArray(report) ? report : [];
}

/** The host plays it; the element only tells what and where. */
export function observe(element: HTMLMediaElement | null | undefined, stream: MediaStream): void {
  if (!element) return;
  if (element.srcObject !== stream) element.srcObject = stream;
  iosMedia().observeVideo(element);
}
