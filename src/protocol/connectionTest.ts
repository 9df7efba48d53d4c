/** Where a telephony platform is, and who may have conferences made there. */
export interface KazooSettings {
  KAZOO_HOST?: string;
  KAZOO_CREDENTIALS?: string;
  KAZOO_ACCOUNTNAME?: string;
  /** The method of the credentials. */
  KAZOO_ENCRYPTION?: string;
  /** Tells installations on one platform apart: their names begin with it. */
  PORT?: string | number;
}

/** The settings of the connection test, as the server names them. An installation may leave any out. */
export interface ConnectionTestConstants extends KazooSettings {
  /** The room that the test calls dial, and the account that may dial it. */
  FS_TESTROOM?: string | number;
  FS_URI?: string;
  FS_PASSWORD?: string;
  FS_WEBSOCKET?: string;
  FS_HOSTNAME?: string;
  SDPSEMANTIC?: string;
  BUNDLEPOLICE?: string;
  RTCMUXPOLICE?: string;
  TURN_SERVER_URL?: string;
  TURN_SERVER_USERNAME?: string;
  TURN_SERVER_PASSWORD?: string;
  STUN_SERVER?: string;
  /** The test calls go to the telephony platform, where these answer. */
  KAZOO_ENABLED?: boolean | string;
  KAZOO_SBC?: string;
  KAZOO_PORT?: string | number;
}

/** One camera at one size, or one microphone. */
export interface DeviceCheckResult {
  /** Whether it could be opened. */
  State: boolean;
  Constraint: MediaStreamConstraints & { deviceId: string; deviceLable: string };
}

export interface ConnectionInfo {
  kind: 'UserAgent' | 'BrowserKind' | 'BrowserVersion';
  Value: string;
}

/** How a test call reaches the media server: through the TURN server, by the STUN server's help, or straight. */
export const ICE_MODES = ['Turn', 'Stun', 'Default'] as const;
export const TEST_CODECS = ['Vp8', 'Vp9', 'H264'] as const;

export type IceMode = (typeof ICE_MODES)[number];
export type TestCodec = (typeof TEST_CODECS)[number];

/** A list that has a record for each of the names, in this order. */
type Each<Fields> = { [Name in keyof Fields]: Pick<Fields, Name> }[keyof Fields][];

export interface ConnectionTestResults {
  camResult: DeviceCheckResult[];
  micResult: DeviceCheckResult[];
  /** Each a label, " : " and a device id. */
  audioOutput: string[];
  checkHTTPS: boolean;
  checkWSS: boolean;
  /** 1 when updates can be had. */
  checkUpdate: number;
  turnOn: boolean;
  stunOn: boolean;
  conInfo: ConnectionInfo[];
  testroom: Each<Record<`${IceMode}${TestCodec}`, boolean>>;
  testroomIce: Each<Record<`Ice${IceMode}${TestCodec}`, RTCIceCandidateInit[]>>;
}

export interface ConnectionTestReport {
  result: { mail: Each<ConnectionTestResults> };
}

declare module './contract.ts' {
  interface Rest {
    'POST /api/connectiontest/constants': { answer: ConnectionTestConstants };
    'POST /api/users/webrtctest': { body: ConnectionTestReport; answer: unknown };
  }
}
