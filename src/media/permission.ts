import type { MediaType } from '../protocol/conference.ts';

/** What the person has told the browser about microphone or camera. Not every browser says. */
export async function permissionFor(type: MediaType): Promise<PermissionState | undefined> {
  try {
    const name = type === 'audio' ? 'microphone' : 'camera';
    return (await navigator.permissions.query({ name })).state;
  } catch {
    return undefined;
  }
}
