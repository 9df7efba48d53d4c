/** The part of a file that a request asks for, both ends included; nothing when it is the whole file. */
export function requestedRange(header: string | undefined, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!first && !last) return undefined;
  // Without a start it is the file's last bytes.
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  return start > end ? ('outside' as const) : { start, end };
}
