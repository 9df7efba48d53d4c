import type { LogEntry } from '../../protocol/problemReports.ts';

export interface LogLevel {
  name: string;
  value: number;
}

export const logLevels = {
  TRACE: { name: 'trace', value: 0 },
  DEBUG: { name: 'debug', value: 1 },
  INFO: { name: 'info', value: 2 },
  WARN: { name: 'warn', value: 3 },
  ERROR: { name: 'error', value: 4 },
  SILENT: { name: 'silent', value: 5 },
} as const satisfies Record<string, LogLevel>;

type Log = (...args: unknown[]) => void;

export interface Logger {
  error: Log;
  warn: Log;
  info: Log;
  debug: Log;
  trace: Log;
}

interface LogSettings {
  /** Sends a batch of entries to the server. */
  upload(logs: LogEntry[]): Promise<unknown>;
  logToAPI: boolean;
  /** The lowest level that is uploaded. */
  logLevel: LogLevel;
}

const UPLOAD_EVERY = 5000;
const UPLOAD_ABOVE = 20;

/** An entry is a copy: its records may change, or hold themselves, before they are uploaded. */
function copyOf(value: unknown): unknown {
  if (value instanceof Error) return String(value);
  try {
    return JSON.parse(JSON.stringify(value) ?? 'null');
  } catch {
    return String(value);
  }
}

/** Makes the named loggers of the app. They write nothing to the console; the server gets what the build asks for. */
export function createLogging({ upload, logToAPI, logLevel }: LogSettings) {
  let waiting: LogEntry[] = [];
  let timer: ReturnType<typeof setInterval> | undefined;

  const flush = () => {
    if (waiting.length === 0) return;
    const logs = waiting;
    waiting = [];
    // This isn't logged through a logger, or a failing upload would feed the next one.
    upload(logs).catch((error: unknown) => console.error(error));
  };

  return function createLogger(name = 'Frontend', lowest: LogLevel = logLevels.INFO): Logger {
    const at =
      (level: LogLevel): Log =>
      (...args) => {
        if (!logToAPI || level.value < Math.max(lowest.value, logLevel.value)) return;
        timer ??= setInterval(flush, UPLOAD_EVERY);
        waiting.push({ level: level.name, feature: name, args: args.map(copyOf), time: String(new Date()) });
        if (waiting.length > UPLOAD_ABOVE) flush();
      };
    return {
      error: at(logLevels.ERROR),
      warn: at(logLevels.WARN),
      info: at(logLevels.INFO),
      debug: at(logLevels.DEBUG),
      trace: at(logLevels.TRACE),
    };
  };
}

export type CreateLogger = ReturnType<typeof createLogging>;
