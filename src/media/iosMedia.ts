/** The iOS app's own real-time media. It draws each picture behind the shell's page, where its element stands. */
export interface IosMedia {
  getUserMedia(constraints?: MediaStreamConstraints): Promise<MediaStream>;
  observeVideo(element: HTMLMediaElement): void;
  refreshVideos(): void;
}

export interface NativeStatistic {
  id: string;
  type: string;
  values: Record<string, unknown>;
}

/** The app's versions differ in how an entry of the statistics is read. */
type NativeEntry = { type: string } & (
  | { id: string; names(): string[]; stat(name: string): string | undefined }
  | { reportId: string; values: Record<string, unknown> }
);

/** A connection of the iOS plugin has streams, and no transceivers. */
type NativeConnection = RTCPeerConnection & { getRemoteStreams?(): MediaStream[] };

/** Finds the plugin from the shell's window and from its frame alike. */
export function iosMedia(): IosMedia {
  const { cordova } = parent as { cordova?: { plugins?: { iosrtc?: IosMedia } } };
  if (!cordova?.plugins?.iosrtc) throw new Error('This app has no real-time media.');
  return cordova.plugins.iosrtc;
}

export const remoteStreamsOf = (connection: NativeConnection | null): MediaStream[] =>
  connection?.getRemoteStreams?.() ?? [];

export async function nativeStatistics(connection: RTCPeerConnection): Promise<NativeStatistic[]> {
  const statistics: NativeStatistic[] = [];
  // The answer is no list, but has `forEach` in every version.
  ((await connection.getStats()) as { forEach(take: (entry: NativeEntry) => void): void }).forEach((entry) =>
    statistics.push(
      'reportId' in entry
        ? { id: entry.reportId, type: entry.type, values: entry.values }
        : {
            id: entry.id,
            type: entry.type,
            values: Object.fromEntries(entry.names().map((name) => [name, entry.stat(name)])),
          },
    ),
  );
  return statistics;
}

/** The host plays it; the element only tells what and where. */
export function observe(element: HTMLMediaElement | null | undefined, stream: MediaStream): void {
  if (!element) return;
  if (element.srcObject !== stream) element.srcObject = stream;
  iosMedia().observeVideo(element);
}
