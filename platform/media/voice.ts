/** In samples, of which a second has 8000: playing begins with 40 ms in hand, and at most 200 ms are kept. */
const START = 320;
const MOST = 1600;

/** Evens out a member's sound, which comes in gusts. */
export interface Voice {
  write(samples: Int16Array): void;
  /** Null while there is nothing to hear. */
  read(length: number): Int16Array | null;
}

export function createVoice(): Voice {
  let waiting = new Int16Array();
  let playing = false;
  return {
    write(samples) {
      const joined = new Int16Array(waiting.length + samples.length);
      joined.set(waiting);
      joined.set(samples, waiting.length);
      waiting = joined.length > MOST ? joined.slice(-START) : joined;
    },
    read(length) {
      playing = waiting.length >= (playing ? length : START);
      if (!playing) return null;
      const frame = waiting.slice(0, length);
      waiting = waiting.slice(length);
      return frame;
    },
  };
}
