import { preferredLanguage } from '../../../shared/texts/texts.ts';
import type { StoredSettings } from '../storage/storage.ts';

/** The built files of what the first scripts load on first use. */
export interface FirstFiles {
  /** The files with the texts, by language. */
  texts: Record<string, string[]>;
  deviceDialog: string[];
}

interface Visit {
  languages: readonly string[];
  stored: Partial<Pick<StoredSettings, 'credentials' | 'devicesSaved' | 'selectedLanguage' | 'token'>>;
}

/** The addresses that this visit is going to ask for before its first page stands, the most urgent first. */
export function firstNeeds(files: FirstFiles, { languages, stored }: Visit): string[] {
  const { credentials, devicesSaved, selectedLanguage = preferredLanguage(languages), token } = stored;
  const texts = files.texts[selectedLanguage] ?? files.texts.en ?? [];
  if (!devicesSaved) return [...texts, ...files.deviceDialog];

  // A signed-in user's request carries the token, which a hint can't do.
  const features = !token && credentials ? [`${credentials.hostname}/api/features/enabled/`] : [];
  return [...texts, ...features];
}
