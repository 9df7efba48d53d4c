/** In kbit/s. */
export interface Bitrates {
  min: number;
  start: number;
  max: number;
}

const BASES: Record<string, number> = {
  DEFAULT: 1024,
  GPRS: 200,
  EDGE: 400,
  UMTS: 800,
  HSDPA: 2048,
  LTE: 4096,
  BEST: 4096,
};

export const SIPQualityController = {
  /** What a video may use at this connection quality ("LTE", "edge" …). */
  getBitrates(quality = ''): Bitrates {
    const base = BASES[quality] ?? BASES[quality.toUpperCase()] ?? BASES.DEFAULT!;
    return { min: Math.floor(base * 0.25), start: Math.floor(base * 0.5), max: base };
  },
};
