/** What voice control needs of a speech recogniser. */
export interface Speech {
  /**
   * Listens to one utterance after the other until the returned function is called. `onHeard` gets what was probably
   * said, the likeliest first; `onRefused` tells that nobody can listen here, and listening has ended.
   */
  listen(language: string, onHeard: (guesses: string[]) => void, onRefused: () => void): () => void;
}

interface RecognitionEvent extends Event {
  results: ArrayLike<ArrayLike<{ transcript: string }>>;
  resultIndex: number;
}

interface Recognition extends EventTarget {
  lang: string;
  maxAlternatives: number;
  start(): void;
  abort(): void;
}

interface SpeakingWindow extends Window {
  SpeechRecognition?: new () => Recognition;
  webkitSpeechRecognition?: new () => Recognition;
}

/** An offline recogniser ends at once: it isn't asked more often than this. */
const SHORTEST_TURN = 1000;

/** The browser's own recogniser, or null where it has none. */
export function browserSpeech(view: Window = window): Speech | null {
  const { SpeechRecognition, webkitSpeechRecognition } = view as SpeakingWindow;
  const Recogniser = SpeechRecognition ?? webkitSpeechRecognition;
  if (!Recogniser) return null;

  return {
    listen(language, onHeard, onRefused) {
      const life = new AbortController();
      const { signal } = life;
      const recognition = new Recogniser();
      recognition.lang = language;
      recognition.maxAlternatives = 5;

      let started = 0;
      let next: ReturnType<typeof setTimeout>;
      const start = () => {
        started = Date.now();
        recognition.start();
      };
      recognition.addEventListener(
        'result',
        (event) => {
          const { results, resultIndex } = event as RecognitionEvent;
          onHeard(Array.from(results[resultIndex] ?? [], ({ transcript }) => transcript));
        },
        { signal },
      );
      recognition.addEventListener(
        'error',
        (event) => {
          const { error } = event as Event & { error: string };
          if (error !== 'not-allowed' && error !== 'service-not-allowed') return;
          life.abort();
          onRefused();
        },
        { signal },
      );
      recognition.addEventListener(
        'end',
        () => {
          next = setTimeout(start, Math.max(0, started + SHORTEST_TURN - Date.now()));
        },
        { signal },
      );
      signal.addEventListener('abort', () => {
        clearTimeout(next);
        recognition.abort();
      });
      start();
      return () => life.abort();
    },
  };
}
