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

/** Where a long text is best divided: after a sentence, or else a part of one, a word, or anywhere. */
const BREAKS = ['[.!?](?= )|[。！？؟]', '[,;:](?= )|[，、；：،]', ' ', ''];

/** The voices that some browsers fetch from afar fall silent after 14 seconds, and tell nobody. Each part takes less. */
function partsOf(text: string, language: string): string[] {
  const most = /^(ja|ko|zh)/.test(localeOf(language)) ? 50 : 150;
  const ways = ['$', ...BREAKS].map((end) => `.{1,${most}}(?:${end})`);
  return text.match(new RegExp(ways.join('|'), 'gsu')) ?? [];
}

/** Reads one text at a time aloud. Where the browser can't, it does nothing. */
export function createSpeechOutputService() {
  const synthesis: SpeechSynthesis | undefined = window.speechSynthesis;
  let parts: string[] = [];
  let reader: ReturnType<typeof readerOf<SpeechSynthesisVoice>> | undefined;
  /** Begins with the part that is being read, or that a pause has broken off. */
  let rest: string[] = [];
  let utterance: SpeechSynthesisUtterance | undefined;
  let onEnd: (() => void) | undefined;

  // Browsers begin to list their voices when they are first asked.
  synthesis?.getVoices();

  function cancel() {
    rest = [];
    synthesis?.cancel();
  }

  function readOn() {
    const [text] = rest;
    if (!synthesis || !text) return;
    const own = Object.assign(new SpeechSynthesisUtterance(text), reader);
    const end = ({ type }: Event) => {
      // A part that was broken off tells of its end too, at times late.
      if (own !== utterance) return;
      rest = type === 'end' ? rest.slice(1) : [];
      if (rest.length > 0) readOn();
      else onEnd?.();
    };
    own.addEventListener('end', end);
    own.addEventListener('error', end);
    utterance = own;
    synthesis.speak(own);
  }

  // Browsers go on reading for a frame that is gone, and nothing could stop them.
  window.addEventListener('pagehide', cancel);

  return {
    isSupported: Boolean(synthesis),
    init(text: string, language: string) {
      parts = partsOf(text, language);
      reader = synthesis && readerOf(language, synthesis.getVoices());
    },
    speak() {
      cancel();
      rest = parts;
      readOn();
    },
    /** Android can't pause a text, and other browsers lose one that pauses for long: its part is read again. */
    pause() {
      utterance = undefined;
      synthesis?.cancel();
    },
    resume: readOn,
    cancel,
    registerOnEnd(callback: () => void) {
      onEnd = callback;
    },
    clearOnEnd() {
      onEnd = undefined;
    },
  };
}
