import type { MarkedStream } from './streams.ts';

/** A stream for tests, with one track that can be stopped or end by itself. */
export function createStream(marks: Partial<MarkedStream> = {}): MarkedStream {
  const track = Object.assign(new EventTarget(), {
    readyState: 'live',
    stop: () => void (track.readyState = 'ended'),
  });
  const stream = {
    getTracks: () => [track],
    getVideoTracks: () => [track],
    get active() {
      return track.readyState === 'live';
    },
  };
  return Object.assign(stream as unknown as MarkedStream, marks);
}

/** Unplugged, or ended with the browser's own control. */
export function endByItself(stream: MediaStream): void {
  for (const track of stream.getTracks()) {
    track.stop();
    track.dispatchEvent(new Event('ended'));
  }
}
