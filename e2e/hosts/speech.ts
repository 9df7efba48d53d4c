import { installStandInSynthesis } from '../../src/ui/voice/standInSynthesis.ts';
import { inEveryFrame, type StandIn } from './standIn.ts';

declare global {
  interface Window {
    /** There while the frame listens. */
    hear?(words: string): void;
  }
}

function installRecognition() {
  class Recognition extends EventTarget {
    start() {
      window.hear = (transcript) => {
        this.dispatchEvent(
          Object.assign(new Event('result'), { resultIndex: 0, results: [[{ transcript }]] }),
        );
      };
    }
    abort() {
      delete window.hear;
    }
  }
  Object.assign(window, { SpeechRecognition: Recognition });
}

/** A browser that understands every word, and notes what it reads aloud. */
export const speech: StandIn[] = [inEveryFrame(installRecognition), inEveryFrame(installStandInSynthesis)];
