import { HOUR } from './time.ts';

let toldUntil = -Infinity;

/** Whether something failed because the disk is full. */
export const isNoSpace = (error: unknown) =>
  error instanceof Error && ['SQLITE_FULL', 'ENOSPC'].includes(String(Reflect.get(error, 'code')));

/** Writes something that may rather be lost than hold up the work to which it belongs. */
export function writeIfRoom(write: () => void) {
  try {
    write();
  } catch (error) {
    if (!isNoSpace(error)) throw error;
  }
}

/** Says so on the console, once in a while. */
export function tellNoSpace() {
  if (performance.now() < toldUntil) return;
  toldUntil = performance.now() + HOUR;
  console.error('The disk is full. Nothing can be saved until there is space.');
}
