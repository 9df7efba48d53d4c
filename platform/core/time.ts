export const MINUTE = 60 * 1000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/**
 * A clock that starts right and that nobody sets afterwards: what happens between two of its times took as long as they
 * lie apart.
 */
export function steadyClock() {
  const begun = Date.now() - performance.now();
  return () => Math.round(begun + performance.now());
}

/** The platform's own, for what lapses. Dates that people read come from `Date`. */
export const steadyNow = steadyClock();

/** The date that lies so many milliseconds ahead, as records keep it. */
export const dateIn = (time: number) => new Date(Date.now() + time).toISOString();
