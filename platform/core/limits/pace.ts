/** What it takes to read or write so many bytes, in ms of the processor: a guess that errs on the high side. */
export const workFor = (bytes: number) => 0.1 + bytes / 20_000;

/**
 * Gives each key a `share` of the processor. Work is paid off with time, and a key with too much left to pay has to
 * wait. A backlog above `longest` is reported, but not kept.
 */
export function createPace(
  { share, longest }: { share: number; longest: number },
  now = () => performance.now(),
) {
  /** When each key's backlog will be paid. The key that was charged last stands last. */
  const paid = new Map<string, number>();

  /** Returns the key's backlog, in ms. */
  return function charge(key: string, work: number): number {
    const time = now();
    for (const [old, until] of paid) {
      if (until > time) break;
      paid.delete(old);
    }
    const backlog = Math.max((paid.get(key) ?? time) - time, 0) + work / share;
    if (backlog <= longest) {
      paid.delete(key);
      paid.set(key, time + backlog);
    }
    return backlog;
  };
}
