import type { LiveSocket } from '../../../protocol/bridge.ts';
import type { Platform } from '../platform.ts';
import { blankField, blankSecrets } from '../storage/secrets.ts';
import type { Storage } from '../storage/storage.ts';

type Log = (...values: unknown[]) => void;

export interface Logger {
  log: Log;
  info: Log;
  warn: Log;
  error: Log;
  dev: Log;
  table: Log;
  event: Log;
  custom(tag: string): Log;
  registerFrame(frame: HTMLIFrameElement): void;
  /** On a production server the console's lines go here; a problem report carries them. */
  jsLog: readonly string[];
}

interface ConsoleLike {
  log(...values: unknown[]): void;
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
  table(...values: unknown[]): void;
}
type Channel = keyof ConsoleLike;

const LEVELS: Record<string, [Channel, string, string]> = {
  log: ['log', '#3C6796', 'white'],
  info: ['info', '#3C6796', 'white'],
  warn: ['warn', '#f17c1d', '#f2ee1d'],
  error: ['error', '#3f0101', '#ff0000'],
  dev: ['log', '#c1c1c1', '#000000'],
  table: ['table', 'black', 'blue'],
  event: ['log', 'black', 'white'],
};
const CUSTOM: [Channel, string, string] = ['log', 'black', 'white'];

const MIRRORED: [Channel, 'info' | 'warn' | 'error'][] = [
  ['log', 'info'],
  ['info', 'info'],
  ['warn', 'warn'],
  ['error', 'error'],
];

const LONGEST_VALUE = 10_000;
const MOST_LINES = 2_000;

interface Needs {
  storage: Pick<Storage, 'data' | 'logging'>;
  platform: Pick<Platform, 'desktopApp' | 'chrome'>;
  /** Takes the mirrored lines of the development mode; asked when the first one goes out. */
  socket: () => Pick<LiveSocket, 'emit'>;
  console?: ConsoleLike;
}

export function createLogger({ storage, platform, socket, console = window.console }: Needs): Logger {
  const jsLog: string[] = [];
  const { levels, disable } = storage.logging;
  const isProduction = !/dev|localhost/.test(storage.data.credentials.hostname);
  const isDeveloping = storage.data.developmentMode;

  function collect(...values: unknown[]) {
    const texts = values.map((value) => {
      try {
        return JSON.stringify(value, readable);
      } catch (error) {
        console.error(String(error));
        return cycleSafe(value);
      }
    });
    jsLog.push([new Date().toUTCString(), ...texts].join(' - '));
    if (jsLog.length > MOST_LINES) jsLog.shift();
  }

  function mirror(type: string, values: unknown[], failed: (error: unknown) => void) {
    if (!storage.data.developmentMode) return;
    const isStyled = typeof values[0] === 'string' && values[0].includes('%c');
    const lines = (isStyled ? values.slice(2) : values).map((value) =>
      typeof value === 'object' ? cycleSafe(value) : blankField('', value),
    );
    try {
      const from = { id: storage.data.serviceId };
      socket().emit('development:log', { from, body: { time: new Date(), type, lines } });
    } catch (error) {
      failed(error);
    }
  }

  function mirrorConsole(target: ConsoleLike) {
    const plainError = target.error.bind(target);
    for (const [channel, type] of MIRRORED) {
      const write = target[channel].bind(target);
      target[channel] = (...values) => {
        write(...values);
        mirror(type, values, plainError);
      };
    }
  }

  if (isProduction) for (const channel of ['log', 'info', 'error'] as const) console[channel] = collect;
  if (isDeveloping) {
    const plainError = console.error;
    mirrorConsole(console);
    addEventListener('error', ({ error }) => mirror('error', [error], plainError));
    addEventListener('unhandledrejection', ({ reason }) => mirror('error', [reason], plainError));
  }

  const isStyled = platform.desktopApp || platform.chrome;

  function writer(name: string, [channel, background, color]: [Channel, string, string]) {
    if (disable || !levels.includes(name)) return () => {};
    const marker = isStyled
      ? [
          `%c${name.toUpperCase()}`,
          `background: ${background}; color: ${color}; font-weight: bold; font-style: italic; padding-left: 2px; padding-right: 2px; border-radius: 2px;`,
        ]
      : [`${name.toUpperCase()}:`];
    const write = console[channel].bind(console);
    return (...values: unknown[]) => write(...marker, ...values.map((value) => blankSecrets(value)));
  }

  const level = (name: string) => writer(name, LEVELS[name] ?? CUSTOM);
  return {
    log: level('log'),
    info: level('info'),
    warn: level('warn'),
    error: level('error'),
    dev: level('dev'),
    table: level('table'),
    event: level('event'),
    custom: (tag) => writer(tag, CUSTOM),
    registerFrame(frame) {
      const view = frame.contentWindow as (Window & { console: ConsoleLike }) | null;
      if (isDeveloping && view) mirrorConsole(view.console);
    },
    jsLog,
  };
}

/** An error's own fields are hidden from JSON, yet its words are what a report is read for. */
function readable(name: string, value: unknown): unknown {
  return blankField(name, value instanceof Error ? `${value}\n${value.stack ?? ''}` : value);
}

/** Writes each object once. Where it is met again, by a cycle or a shared reference, it is left out. */
function cycleSafe(value: unknown): string {
  const seen = new Set<unknown>();
  try {
    const text = JSON.stringify(value, (name, field) => {
      if (typeof field !== 'object' || field === null || field instanceof Error) return readable(name, field);
      if (seen.has(field)) return undefined;
      seen.add(field);
      return field;
    });
    return (text ?? '').slice(0, LONGEST_VALUE);
  } catch {
    return '[stringify error]';
  }
}
