import { pause } from '../pause.ts';

/** In ms, before each look: the server may still be at work, and the line come back. */
const PAUSES = [0, 1000, 3000, 6000];

/** Looks for what a request without an answer may have made. Nothing when it isn't there, or nobody can know. */
export async function lookAgain<Made>(
  look: () => Promise<Made | undefined>,
  signal?: AbortSignal,
): Promise<Made | undefined> {
  for (const rest of PAUSES) {
    await pause(rest);
    signal?.throwIfAborted();
    const made = await look().catch(() => undefined);
    if (made) return made;
  }
  return undefined;
}
