import type { FsConfig, FsInformation } from '../../../protocol/calls.ts';
import type { Platform } from '../platform.ts';

const DEFAULT_ICE_TIMEOUT = 45;
const FIRST_IOS_WITH_ALL_CODECS = 154;

interface Surroundings {
  /** The platform server's address. */
  server: string;
  /** Seconds, from the client configuration. */
  iceTimeout?: number;
  platform: Pick<Platform, 'getPlatform' | 'iOSVersion'>;
}

function excludedCodecs(
  codecs: NonNullable<FsConfig['excludedCodecs']>,
  { getPlatform, iOSVersion }: Surroundings['platform'],
): string[] | undefined {
  if (Array.isArray(codecs)) return codecs.length > 0 ? codecs : undefined;
  const name = getPlatform();
  const isLegacy = name === 'ios' && iOSVersion < FIRST_IOS_WITH_ALL_CODECS;
  return codecs[isLegacy ? 'ios_legacy' : name] ?? codecs.default;
}

/** The media server's settings as the media sessions use them; what `record` leaves out stays as it was. */
export function mediaServerSettings(
  before: FsInformation,
  record: FsConfig,
  { server, iceTimeout = DEFAULT_ICE_TIMEOUT, platform }: Surroundings,
): FsInformation {
  const { username, hostname, password, port = '' } = record;
  const scheme = server.startsWith('http:') ? 'ws' : 'wss';
  const hasTwoAccounts = username.includes(',');
  return {
    ...before,
    userName: username,
    fsHostName: hostname,
    password,
    sipPort: port,
    sipURL: hasTwoAccounts ? `${scheme}://${hostname}:${port}` : `${scheme}://${hostname}/sip`,
    turnServers: record.turnServers ?? [],
    stunServers: record.stunServers ?? [],
    ...(record.iceTimeout && { iceTimeout: Number(record.iceTimeout) || iceTimeout }),
    ...(record.excludedCodecs && { excludedCodecs: excludedCodecs(record.excludedCodecs, platform) }),
  };
}
