// Answers each message with an empty one, after as many milliseconds as it asks for.
addEventListener('message', ({ data: delay }: MessageEvent<number>) =>
  setTimeout(() => postMessage(null), delay),
);
