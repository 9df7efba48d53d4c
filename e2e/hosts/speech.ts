import { installStandInSynthesis } from '../../src/ui/voice/standInSynthesis.ts';
import { inEveryFrame, type StandIn } from './standIn.ts';

declare global {
  interface Window {
    /** There while the frame listens. The likeliest guess comes first. */
    hear?(...guesses: string[]): void;
  }
}

function installRecognition() {
  class Recognition extends EventTarget {
    start() {
      window.hear = (...guesses) => {
        const results = [guesses.map((transcript) => ({ transcript }))];
        this.dispatchEvent(Object.assign(new Event('result'), { resultIndex: 0, results }));
      };
    }
    abort() {
      delete window.hear;
    }
  }
  Object.assign(window, { SpeechRecognition: Recognition });
}

/** Web standard: each result is a list of guesses. This browser understands every word, and notes what it reads aloud. */
export const speech: StandIn[] = [inEveryFrame(installRecognition), inEveryFrame(installStandInSynthesis)];
