export const MINUTE = 60 * 1000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** The date that lies so many milliseconds ahead, as records keep it. */
export const inTime = (time: number) => new Date(Date.now() + time).toISOString();
