import './contract.ts';

declare module './contract.ts' {
  interface ToServer {
    'connection:ping': void;
    /** A probe of so many bytes begins; its chunks and its end follow. */
    '>SPU': number;
    '>SPB': string;
    '>SPE': void;
  }
  interface FromServer {
    /** What comes with it, as with the download's events, means nothing. */
    'connection:pong': string | undefined;
    /** The milliseconds that the probe took to arrive. */
    '>SPD': number;
    /** The answer to a test: as many bytes come back, with a beginning, chunks and an end. */
    '<SPU': string | undefined;
    '<SPB': string;
    '<SPE': string | undefined;
  }
}
