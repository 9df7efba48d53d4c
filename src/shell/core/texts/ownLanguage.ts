import type { Auth } from '../auth/auth.ts';
import type { Platform } from '../platform.ts';
import type { Storage } from '../storage/storage.ts';

interface Needs {
  auth: Pick<Auth, 'getCurrentUser'>;
  platform: Pick<Platform, 'hmt1'>;
  storage: Pick<Storage, 'data'>;
}

/** The person's own language, else the one last used here. Glasses run by voice keep the words that one says. */
export function ownLanguage({ auth, platform, storage }: Needs): { code: string } {
  const { language } = auth.getCurrentUser();
  return { code: (!platform.hmt1 && language) || storage.data.selectedLanguage };
}
