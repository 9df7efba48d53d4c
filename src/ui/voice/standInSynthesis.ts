export interface StandInSynthesis {
  /** Every text that was begun. */
  spoken: { text: string; lang: string; voice: string | undefined }[];
  state(): 'silent' | 'speaking';
  /** Sets the voices. As in browsers, there are none at first. */
  listVoices(voices: { name: string; lang: string }[]): void;
  /** The text has been read to its end. */
  finish(): void;
}

declare global {
  interface Window {
    standInSynthesis: StandInSynthesis;
  }
}

/** Replaces the browser's speech synthesis. Browser runs send its source to pages, so it uses nothing from outside. */
export function installStandInSynthesis(): void {
  class Utterance extends EventTarget {
    text: string;
    lang = '';
    voice: { name: string } | null = null;
    constructor(text: string) {
      super();
      this.text = text;
    }
  }
  let voices: { name: string; lang: string }[] = [];
  let current: Utterance | undefined;
  const end = (how: 'end' | 'error') => {
    const ended = current;
    current = undefined;
    queueMicrotask(() => ended?.dispatchEvent(new Event(how)));
  };

  const standIn: StandInSynthesis = {
    spoken: [],
    state: () => (current ? 'speaking' : 'silent'),
    listVoices: (listed) => void (voices = listed),
    finish: () => end('end'),
  };
  const synthesis = {
    getVoices: () => voices,
    speak(utterance: Utterance) {
      current = utterance;
      standIn.spoken.push({ text: utterance.text, lang: utterance.lang, voice: utterance.voice?.name });
    },
    cancel: () => end('error'),
  };
  Object.defineProperties(window, {
    standInSynthesis: { value: standIn, configurable: true },
    speechSynthesis: { value: synthesis, configurable: true },
    SpeechSynthesisUtterance: { value: Utterance, configurable: true },
  });
}
