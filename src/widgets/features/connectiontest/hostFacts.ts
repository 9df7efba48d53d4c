/** Apps, and phones with their own systems: their updates come from a source of their own. */
const UPDATED_HOSTS =
  /androidApp|hmt1|NoxaIOSApp|NoxaAndroidApp|Electron|M300|Android|webOS|iPhone|iPad|iPod|BlackBerry|Windows Phone/i;

export const hasUpdateSource = (userAgent: string): boolean => UPDATED_HOSTS.test(userAgent);

const ENGINES: [kind: string, version: RegExp][] = [
  ['firefox', /Firefox\/(\d+)/],
  ['chrome', /Chrom(?:e|ium)\/(\d+)/],
  ['safari', /AppleWebKit\/(\d+)/],
];

/** The engine, which decides on real-time media: Edge and Opera count as Chrome. */
export function readBrowser(userAgent: string): { name: string; version: string } {
  for (const [name, pattern] of ENGINES) {
    const [, version] = pattern.exec(userAgent) ?? [];
    if (version) return { name, version };
  }
  return { name: 'unknown', version: '' };
}

/** Where a plain WebSocket reaches the server's socket. */
export const socketProbeAddress = (server: string): string =>
  `${server.replace(/^http/, 'ws')}/socket.io-client/?EIO=3&transport=websocket`;
