import { localeOf } from '../../shared/texts/texts.ts';

const NAMED_VOICES: Record<string, { tag: string; name: string }> = {
  de: { tag: 'de-DE', name: 'Google Deutsch' },
  fr: { tag: 'fr-FR', name: 'Google français' },
  en: { tag: 'en-GB', name: 'Google UK English Female' },
  ru: { tag: 'ru-RU', name: 'Google русский' },
  it: { tag: 'it-IT', name: 'Google italiano' },
};

/** The voice that reads a text in this language. Without a voice the browser picks one for the tag. */
export function readerOf<Voice extends { name: string; lang: string }>(language: string, voices: Voice[]) {
  const { tag = localeOf(language), name } = NAMED_VOICES[language] ?? {};
  // Android writes "de_DE".
  const speaking = (wanted: string) =>
    voices.find(({ lang }) => `${lang.replace('_', '-')}-`.startsWith(`${wanted}-`));
  const voice = voices.find((one) => one.name === name) ?? speaking(tag) ?? speaking(localeOf(language));
  return { lang: tag, voice: voice ?? null };
}

/** Reads one text at a time aloud. Where the browser can't, it does nothing. */
export function createSpeechOutputService() {
  const synthesis: SpeechSynthesis | undefined = window.speechSynthesis;
  let utterance: SpeechSynthesisUtterance | undefined;
  let onEnd: (() => void) | undefined;

  // Browsers begin to list their voices when they are first asked.
  synthesis?.getVoices();

  function cancel() {
    synthesis?.cancel();
    // A pause outlasts the text that it stopped, and would hold up the next one.
    synthesis?.resume();
  }

  // Browsers go on reading for a frame that is gone, and nothing could stop them.
  window.addEventListener('pagehide', cancel);

  return {
    isSupported: Boolean(synthesis),
    init(text: string, language: string) {
      utterance = undefined;
      if (!synthesis || !text) return;
      const own = Object.assign(
        new SpeechSynthesisUtterance(text),
        readerOf(language, synthesis.getVoices()),
      );
      // A text that another has replaced tells of its end too.
      const end = () => own === utterance && onEnd?.();
      own.addEventListener('end', end);
      own.addEventListener('error', end);
      utterance = own;
    },
    speak() {
      cancel();
      if (utterance) synthesis?.speak(utterance);
    },
    pause: () => synthesis?.pause(),
    resume: () => synthesis?.resume(),
    cancel,
    registerOnEnd(callback: () => void) {
      onEnd = callback;
    },
    clearOnEnd() {
      onEnd = undefined;
    },
  };
}
