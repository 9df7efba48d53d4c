import type { Shell } from '../shell.ts';

type Needs = Pick<Shell, 'auth' | 'platform' | 'storage'>;

/** The person's own language, else the one last used here. Glasses that are told what to press keep their words. */
export function ownLanguage({ auth, platform, storage }: Needs): { code: string } {
  const { language } = auth.getCurrentUser();
  return { code: (!platform.hmt1 && language) || storage.data.selectedLanguage };
}
