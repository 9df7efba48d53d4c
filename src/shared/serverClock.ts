/** Less is the way of an answer, and harms nobody. */
const TOLERANCE = 60_000;

let ahead = 0;

/** What is due is told by the server's clock: a device that nobody sets may be hours off. */
export const serverNow = () => Date.now() + ahead;

/** An answer that may come out of a store is no clock. */
export function hearServerTime(headers: Headers): void {
  const time = Date.parse(headers.get('Date') ?? '');
  if (Number.isNaN(time) || !headers.get('Cache-Control')?.includes('no-store')) return;
  const difference = time - Date.now();
  ahead = Math.abs(difference) > TOLERANCE ? difference : 0;
}
