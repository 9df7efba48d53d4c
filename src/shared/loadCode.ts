import { pause } from './pause.ts';
import { awaitedCode } from './requests/openRequests.ts';

const PAUSES = [500, 2000];

/** Loads code, and tries again a few times when the line breaks for a moment. */
export async function insistOn<Code>(load: () => Promise<Code>, [wait, ...later] = PAUSES): Promise<Code> {
  try {
    return await load();
  } catch (error) {
    if (wait === undefined) throw error;
    await pause(wait);
    return insistOn(load, later);
  }
}

/** In ms. The browser waits for many minutes, and asks for no file a second time meanwhile. */
const LONGEST_LOAD = 60_000;
/** In ms. The time is counted in steps, because a device that sleeps meanwhile must lose only one of them. */
const STEP = 5000;

/** Fails when code doesn't come, so that no spinner stays for ever. The next try gets the code if it has come later. */
export async function codeInTime<Code>(loading: Promise<Code>): Promise<Code> {
  let limit: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, reject) => {
    const wait = (left: number) => {
      if (left <= 0) return reject(new Error('The code did not come in time.'));
      limit = setTimeout(wait, STEP, left - STEP);
    };
    wait(LONGEST_LOAD);
  });
  awaitedCode.set(silence, Date.now());
  try {
    return await Promise.race([loading, silence]);
  } finally {
    awaitedCode.delete(silence);
    clearTimeout(limit);
  }
}

let companion = async () => {};

/** Names what all later code needs, such as the texts: `loadCode` waits for both together. */
export function bringAlong(load: () => Promise<void>): void {
  companion = load;
}

/** Fetches code that loads on first use. */
export async function loadCode<Code>(load: () => Promise<Code>): Promise<Code> {
  const [code] = await codeInTime(Promise.all([insistOn(load), companion()]));
  return code;
}
