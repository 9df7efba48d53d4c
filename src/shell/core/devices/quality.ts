/** The line's quality, named after the mobile networks that reach it; empty until it is known. */
export type ConnectionType = '' | QualityClass;

const CLASSES = [
  { id: 'GPRS', word: 'lowest' },
  { id: 'EDGE', word: 'low' },
  { id: 'UMTS', word: 'medium' },
  { id: 'HSDPA', word: 'good' },
  { id: 'LTE', word: 'verygood' },
  { id: 'BEST', word: 'best' },
] as const;

export type QualityClass = (typeof CLASSES)[number]['id'];

export const isQualityClass = (value: unknown): value is QualityClass =>
  CLASSES.some(({ id }) => id === value);

export interface QualityStep {
  id: QualityClass;
  name: string;
  shortName: string;
}

/** The classes in people's words, the lowest first. */
export const qualitySteps = (t: (key: string) => string): QualityStep[] =>
  CLASSES.map(({ id, word }) => ({
    id,
    name: t(`dialog.selectQuality.option.${word}`),
    shortName: t(`dialog.selectQuality.short.${word}`),
  }));

export type Facing = 'user' | 'environment';

export interface Size {
  width: number;
  height: number;
}

/** The most that a camera with a torch delivers. */
export type TorchCapability = Record<'width' | 'height' | 'frameRate', number | null>;

interface Pixels {
  min: number;
  ideal: number;
  max: number;
}

/** A phone's sides have the sizes that the resolution test found. */
interface Quality extends Partial<Record<Facing, Size & { fps?: number; bitrate?: number }>> {
  /** Frames a second; without it the camera decides. */
  fps?: number;
  width: Pixels | number;
  height: Pixels | number;
  /** kbit/s. */
  bitrate: number;
  /** Whether a microphone may be picked by its id. */
  audio: boolean;
}

export type QualityTable = Record<string, Quality>;

const SMALL = { width: { min: 320, ideal: 640, max: 640 }, height: { min: 240, ideal: 480, max: 480 } };
const LARGE = { width: { min: 320, ideal: 1280, max: 1280 }, height: { min: 240, ideal: 720, max: 720 } };

export const builtInQuality: Readonly<QualityTable> = {
  GPRS: { ...SMALL, fps: 5, bitrate: 40, audio: true },
  EDGE: { ...SMALL, fps: 5, bitrate: 80, audio: true },
  UMTS: { ...SMALL, fps: 10, bitrate: 800, audio: true },
  HSDPA: { ...SMALL, fps: 25, bitrate: 2048, audio: true },
  LTE: { ...SMALL, fps: 25, bitrate: 4096, audio: true },
  BEST: { ...LARGE, bitrate: 4096, audio: true },
};

/** Holds until the line has been measured. */
export const unknownQuality: Quality = { fps: 60, width: 640, height: 480, bitrate: 800, audio: true };

export const KIB = 1024;

/** What a speed test sends in turn, and the upstream (kbit/s) from which the next, larger load follows. */
export const stages: readonly { type: ConnectionType; bytes: number; nextFrom: number }[] = [
  { type: 'EDGE', bytes: 10 * KIB, nextFrom: 250 },
  { type: 'UMTS', bytes: 32 * KIB, nextFrom: 800 },
  { type: 'HSDPA', bytes: 64 * KIB, nextFrom: 1500 },
  { type: 'LTE', bytes: 128 * KIB, nextFrom: Infinity },
];

/** Below this even the smallest load tells of the slowest class. */
const SLOWEST_BELOW = 35;

/** The class that a stage ends with, or null when the next stage is worth it. */
export function verdict(stage: (typeof stages)[number], upstream: number): ConnectionType | null {
  if (upstream >= stage.nextFrom) return null;
  return stage === stages[0] && upstream < SLOWEST_BELOW ? 'GPRS' : stage.type;
}

/** The class that all stages would end with at this upstream. */
export const classOf = (upstream: number): ConnectionType =>
  stages.map((stage) => verdict(stage, upstream)).find(Boolean) ?? 'LTE';

export function kilobitsPerSecond(bytes: number, milliseconds: number): number {
  return (8 * bytes) / ((milliseconds || 1) / 1000) / KIB;
}
