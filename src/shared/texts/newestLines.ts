/** The last lines that have room together. */
export function newestLines(lines: readonly string[], room: number): string[] {
  let left = room;
  const tooOld = lines.findLastIndex(({ length }) => (left -= length) < 0);
  return lines.slice(tooOld + 1);
}
