import type { Versions } from './connection.ts';
import type { Unchecked } from './contract.ts';

/** What the phone apps tell about the pages they carry. */
export interface CodeVersions {
  currentWebVersion: string;
  appVersion: string;
  buildVersion: string;
}

export interface VersionInformation {
  type: 'iOS' | 'androidApp' | 'electron' | 'web';
  /** Empty when the host doesn't tell. */
  version: string;
  chcp: CodeVersions | null;
}

export interface SpeedTestResults {
  resultConnectionType: string;
  /** ms */
  avgLatency: number;
  /** kbit/s */
  avgUpstream: number;
  avgDownstream: number;
}

export type ReportedDevice =
  | { deviceId?: string; groupId?: string; kind?: string; label?: string; id?: string }
  | '';

/** Everything that support asks for, as one client sees it (`POST /api/problemreports`). */
export interface ProblemReport {
  versionInformation: VersionInformation;
  /** Service number and e-mail. */
  user: string;
  autoUpdateEnabled: boolean;
  autoUpdatePath: string | null;
  device: string;
  hostname: string;
  newHostname: string;
  versions: Versions;
  speedTestResults?: SpeedTestResults | null;
  connectionType: string;
  userAgent: string;
  selectedCamera: ReportedDevice;
  selectedMicrophone: ReportedDevice;
  selectedOutput: ReportedDevice;
  /** The link that opened the client, as JSON. */
  contextData: string;
  jsLog: string[];
  comments?: string;
  /** Only other clients send it. */
  versionCode?: string;
}

/** One line of the widgets app's log. */
export interface LogEntry {
  level: string;
  feature: string;
  args: unknown[];
  time: string;
}

/** A report as the server keeps it. Anybody can send one, of any shape. */
export type StoredReport = Unchecked<ProblemReport> & { _id: string; date: string };

/** What a client in development mode wrote to its console. */
export interface DevelopmentLog {
  from: { id: string | null };
  body: { time: Date; type: string; lines: unknown[] };
}

declare module './contract.ts' {
  interface ToServer {
    'development:log': DevelopmentLog;
    /** From then on the client hears what others write. */
    'development:register': { from: { id: string } };
  }
  interface FromServer {
    'development:log': Unchecked<DevelopmentLog>;
  }
  interface Rest {
    /** The latest first. */
    'GET /api/problemreports': { answer: StoredReport[] };
    'DELETE /api/problemreports/:id': { answer: unknown };
    'POST /api/problemreports': { body: ProblemReport; answer: unknown };
    'POST /api/logging/log': { body: { logs: LogEntry[] }; answer: unknown };
  }
}
