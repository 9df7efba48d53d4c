import { forLanguage, localeOf, type LanguageCode } from '../../shared/texts/texts.ts';
import { findSpoken, type PhraseAction, type Phrases } from './phrases.ts';
import type { Speech } from './speech.ts';

/** Recognisers want a region too. */
const REGIONS: Record<Exclude<LanguageCode, 'cn' | 'tw'>, string> = {
  de: 'DE',
  en: 'GB',
  es: 'ES',
  fa: 'IR',
  fr: 'FR',
  hr: 'HR',
  hu: 'HU',
  id: 'ID',
  it: 'IT',
  ja: 'JP',
  ko: 'KR',
  pt: 'PT',
  ru: 'RU',
  sl: 'SI',
  th: 'TH',
  tr: 'TR',
  uk: 'UA',
  vi: 'VN',
};

const recognitionLanguage = (code: string) => {
  const region = forLanguage(REGIONS, code);
  return region ? `${code}-${region}` : localeOf(code);
};

interface Options {
  /** Null where nobody can listen: then no phrase is kept either. */
  speech: Speech | null;
  /** The language of the interface. */
  getLanguage(): string;
}

/**
 * The phrases that all screens together answer to; they reach it through `useVoiceCommandService()`, or leave the work
 * to `usePhrases()`. Phrases are known by their text alone: a screen that opens over another removes its texts before
 * it adds them, and the one below adds its own again afterwards.
 */
export function createVoiceCommandService({ speech, getLanguage }: Options) {
  let entries: { phrase: string; action: PhraseAction }[] = [];
  let listeners: { id: string; callback: () => void }[] = [];
  let stopListening: (() => void) | undefined;
  let language = '';

  const tell = () => {
    for (const { callback } of [...listeners]) callback();
  };

  const end = () => {
    stopListening?.();
    stopListening = undefined;
  };

  const listenIn = (code: string, tellWhy?: (error: string) => void) => {
    if (!speech) return;
    end();
    language = recognitionLanguage(code);
    const onHeard = (guesses: string[]) => {
      const found = findSpoken(entries, guesses, language);
      found?.entry.action(found.spoken);
    };
    const onRefused = (error: string) => {
      stopListening = undefined;
      tell();
      tellWhy?.(error);
    };
    stopListening = speech.listen(language, onHeard, onRefused);
    tell();
  };

  return {
    init: () => listenIn(getLanguage()),
    stop() {
      if (!speech) return;
      entries = [];
      end();
      tell();
    },
    /** Stops listening. The phrases stay. */
    abort() {
      if (!speech) return;
      end();
      tell();
    },
    /** Whoever asks for it by a press learns why nobody can listen. */
    resume: (tellWhy?: (error: string) => void) => listenIn(getLanguage(), tellWhy),
    /** Phrases in another language need a recogniser that knows it. */
    followLanguage(code: string) {
      if (stopListening && recognitionLanguage(code) !== language) listenIn(code);
    },
    add(phrases: Phrases) {
      if (!speech) return;
      entries = [...entries, ...Object.entries(phrases).map(([phrase, action]) => ({ phrase, action }))];
    },
    remove(phrases: string[]) {
      entries = entries.filter(({ phrase }) => !phrases.includes(phrase));
    },
    getCommands: () => entries.map(({ phrase }) => phrase),
    isEnabled: () => stopListening !== undefined,
    /** `callback` is told whenever voice control went on or off. */
    registerChangedCallback(id: string, callback: () => void) {
      listeners = [...listeners, { id, callback }];
    },
    unregisterChangedCallback(id: string) {
      const first = listeners.find((listener) => listener.id === id);
      listeners = listeners.filter((listener) => listener !== first);
    },
  };
}
