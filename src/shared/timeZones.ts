/** The time zone by its present name, or undefined where it is unknown: with it, every date would fail to be written. */
export function knownZone(timeZone?: string | null): string | undefined {
  try {
    return timeZone ? new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone : undefined;
  } catch {
    return undefined;
  }
}
