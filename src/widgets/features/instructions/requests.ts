import { statusOf } from '../../../shared/requests/RequestError.ts';

const LONGEST_NAME = 240;

/** A title as a name that every system can store. */
export function fileNameOf(title: string, ending: 'pdf' | 'zip'): string {
  const name = title.trim().replace(/[\\/:*?"<>|]/g, '');
  return `${name.slice(0, LONGEST_NAME) || 'instruction'}.${ending}`;
}

export const isUnauthorized = (error: unknown): boolean => [401, 403].includes(statusOf(error) ?? 0);
