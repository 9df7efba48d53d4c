export const PREFIX = 'ngStorage-';

/** The settings as they lie on the device, without their defaults. */
export function readSettings(device: Storage): Record<string, unknown> {
  const stored: Record<string, unknown> = {};
  for (const entry of Object.keys(device).filter((name) => name.startsWith(PREFIX))) {
    try {
      stored[entry.slice(PREFIX.length)] = JSON.parse(device.getItem(entry) ?? '');
    } catch {
      // An entry that nobody can read counts as missing.
    }
  }
  return stored;
}
