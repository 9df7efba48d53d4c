import { installStandInSynthesis } from '../../src/ui/voice/standInSynthesis.ts';
import { inEveryFrame, type StandIn } from './standIn.ts';

declare global {
  interface Window {
    /** There while the frame listens. The likeliest guess comes first. */
    hear?: ((...guesses: string[]) => void) & { language: string };
  }
}

function installRecognition() {
  class Recognition extends EventTarget {
    lang = '';
    start() {
      const tell = (...guesses: string[]) => {
        const results = [guesses.map((transcript) => ({ transcript }))];
        this.dispatchEvent(Object.assign(new Event('result'), { resultIndex: 0, results }));
      };
      window.hear = Object.assign(tell, { language: this.lang });
    }
    abort() {
      delete window.hear;
    }
  }
  Object.assign(window, { SpeechRecognition: Recognition });
}

/** Web standard: each result is a list of guesses. This browser understands every word, and notes what it reads aloud. */
export const speech: StandIn[] = [inEveryFrame(installRecognition), inEveryFrame(installStandInSynthesis)];
