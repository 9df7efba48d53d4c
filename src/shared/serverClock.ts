/** In ms. Answers travel for a moment: a smaller difference harms nobody. */
const TOLERANCE = 60_000;

let ahead = 0;

/** What is due is told by the server's clock: a device that nobody sets may be hours off. */
export const serverNow = () => Date.now() + ahead;

/** Only an answer that no cache may keep tells the present time. */
export function hearServerTime(headers: Headers): void {
  const time = Date.parse(headers.get('Date') ?? '');
  if (Number.isNaN(time) || !headers.get('Cache-Control')?.includes('no-store')) return;
  const difference = time - Date.now();
  ahead = Math.abs(difference) > TOLERANCE ? difference : 0;
}
