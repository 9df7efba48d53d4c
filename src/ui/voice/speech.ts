/** What voice control needs of a speech recogniser. */
export interface Speech {
  /**
   * Listens to one utterance after the other until the returned function is called. `onHeard` gets what was probably
   * said, the likeliest first; `onRefused` tells that nobody can listen here, and listening has ended. Its `error` is
   * "not-allowed" where the microphone is blocked.
   */
  listen(
    language: string,
    onHeard: (guesses: string[]) => void,
    onRefused: (error: string) => void,
  ): () => void;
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

const CAN_NEVER_LISTEN = ['not-allowed', 'service-not-allowed', 'language-not-supported'];
/** A bad line or a busy microphone may be the reason, or that nothing stands behind the recogniser, as in some hosts. */
const MAY_PASS = ['network', 'audio-capture'];
/** So often in a row it may fail before it has ever listened. */
const MOST_FAILURES = 5;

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
      let chances = MOST_FAILURES;
      let next: ReturnType<typeof setTimeout>;
      const { document } = view;
      /** Out of sight nobody works by voice: what is said then is meant for others. */
      const start = () => {
        if (document.hidden) {
          document.addEventListener('visibilitychange', start, { signal, once: true });
          return;
        }
        started = Date.now();
        recognition.start();
      };
      document.addEventListener('visibilitychange', () => document.hidden && recognition.abort(), { signal });
      recognition.addEventListener(
        'result',
        (event) => {
          const { results, resultIndex } = event as RecognitionEvent;
          chances = Infinity;
          onHeard(Array.from(results[resultIndex] ?? [], ({ transcript }) => transcript));
        },
        { signal },
      );
      recognition.addEventListener(
        'error',
        (event) => {
          const { error } = event as Event & { error: string };
          if (error === 'no-speech') chances = Infinity;
          if (MAY_PASS.includes(error) && view.navigator.onLine) chances--;
          if (chances > 0 && !CAN_NEVER_LISTEN.includes(error)) return;
          life.abort();
          onRefused(error);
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
