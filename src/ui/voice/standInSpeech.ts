import type { Speech } from './speech.ts';

/** A recogniser that understands every word. People who try voice control without a microphone speak through `say`. */
export function createStandInSpeech() {
  let ear: { language: string; onHeard(guesses: string[]): void; onRefused(error: string): void } | undefined;
  const speech: Speech = {
    listen(language, onHeard, onRefused) {
      const own = { language, onHeard, onRefused };
      ear = own;
      return () => {
        if (ear === own) ear = undefined;
      };
    },
  };
  return {
    speech,
    /** The language listened for, while somebody listens. */
    getLanguage: () => ear?.language,
    say: (...guesses: string[]) => ear?.onHeard(guesses),
    refuse() {
      const refused = ear;
      ear = undefined;
      refused?.onRefused('not-allowed');
    },
  };
}
