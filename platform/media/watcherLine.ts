import type { Feedback } from './rtp.ts';

/** In bits a second. Below the least, one bad line would leave nothing to recognise for all. */
export const LEAST_RATE = 80_000;
export const MOST_RATE = 4_096_000;
const HEAVY_LOSS = 0.1;
const SLIGHT_LOSS = 0.02;
/** Leaves room for what has piled up to drain. */
const BACKING_OFF = 0.85;
const GROWTH_A_SECOND = 1.08;
/** A browser raises its estimate more often than this while no packets pile up. */
const STANDSTILL_MS = 1500;
const MEASURING_MS = 1000;
/** Packets sent again must not choke the line that lost them. */
const SHARE_OF_RESENDS = 0.25;

/** Finds out what one watcher's line can take: less at once when it is strained, slowly more when it is not. */
export function createWatcherLine() {
  let rate = MOST_RATE;
  let judgedAt = performance.now();
  let estimated = { bitsPerSecond: 0, risenAt: -Infinity, hasFallen: false };
  let span = { since: judgedAt, sent: 0, resent: 0 };
  let sentRate = 0;

  function lowerTo(bitsPerSecond: number) {
    rate = Math.max(LEAST_RATE, Math.min(rate, bitsPerSecond));
  }

  function hearLoss(loss: number) {
    const seconds = Math.min(1, (performance.now() - judgedAt) / 1000);
    judgedAt = performance.now();
    if (loss > HEAVY_LOSS && sentRate > 0) lowerTo(sentRate * (1 - loss) * BACKING_OFF);
    if (loss < SLIGHT_LOSS) rate = Math.min(MOST_RATE, rate * GROWTH_A_SECOND ** seconds);
  }

  /** Estimates stay near what arrives, however good the line: one counts only after a fall, and until they rise again. */
  function hearEstimate(bitsPerSecond: number) {
    const change = bitsPerSecond - estimated.bitsPerSecond;
    if (change > 0) estimated = { ...estimated, bitsPerSecond, risenAt: performance.now() };
    if (change < 0) estimated = { bitsPerSecond, risenAt: -Infinity, hasFallen: true };
    if (estimated.hasFallen && performance.now() - estimated.risenAt > STANDSTILL_MS) lowerTo(bitsPerSecond);
  }

  return {
    rate: () => rate,
    /** Counts a packet on its way to the watcher. */
    carry({ length }: Buffer) {
      const now = performance.now();
      if (now - span.since >= MEASURING_MS) {
        sentRate = (span.sent * 1000) / (now - span.since);
        span = { since: now, sent: 0, resent: 0 };
      }
      span.sent += length * 8;
    },
    mayResend({ length }: Buffer): boolean {
      if (span.resent >= rate * SHARE_OF_RESENDS) return false;
      span.resent += length * 8;
      return true;
    },
    hear({ estimate, loss }: Pick<Feedback, 'estimate' | 'loss'>) {
      if (loss !== undefined) hearLoss(loss);
      if (estimate !== undefined) hearEstimate(estimate);
    },
  };
}

export type WatcherLine = ReturnType<typeof createWatcherLine>;
