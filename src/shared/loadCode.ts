import { pause } from './pause.ts';
import { awaitedCode } from './requests/underWay.ts';

const PAUSES = [500, 2000];

/** A line that breaks for a moment costs a moment, not the screen. */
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
/** Counted in steps, of which a device that sleeps meanwhile loses one only. */
const STEP = 5000;

/** Fails when code doesn't come: no spinner stays for ever, and whoever opens the same again gets what came later. */
export async function codeInTime<Code>(loading: Promise<Code>): Promise<Code> {
  let limit: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, reject) => {
    const wait = (left: number) => {
      if (left <= 0) return reject(new Error('The code did not come in time.'));
      limit = setTimeout(wait, STEP, left - STEP);
    };
    wait(LONGEST_LOAD);
  });
  awaitedCode.add(silence);
  try {
    return await Promise.race([loading, silence]);
  } finally {
    awaitedCode.delete(silence);
    clearTimeout(limit);
  }
}

let companion = async () => {};

/** What an app's later code can't do without comes side by side with it. */
export function bringAlong(load: () => Promise<void>): void {
  companion = load;
}

/** In ms. */
const LONGEST_LOOK = 5000;

/** Whether it is for want of a line that nothing comes, and not for want of the code. */
async function isServerAway(): Promise<boolean> {
  const signal = AbortSignal.timeout(LONGEST_LOOK);
  return fetch('/', { method: 'HEAD', cache: 'no-store', signal }).then(
    () => false,
    () => true,
  );
}

/** In ms. What is given up on a line that was lost comes on the next. */
const SHORT_PAUSE = 500;

/** What is opened in a lift opens on the way out. */
async function onceThere<Code>(load: () => Promise<Code>, end: number): Promise<Code> {
  try {
    return await insistOn(load, [SHORT_PAUSE]);
  } catch (error) {
    if (Date.now() > end || !(await isServerAway())) throw error;
    return onceThere(load, end);
  }
}

/** Fetches a page. Its code may come long after it was asked for; the former page stays meanwhile. */
export const loadPage = <Code>(load: () => Promise<Code>): Promise<Code> =>
  codeInTime(onceThere(load, Date.now() + LONGEST_LOAD));

/** Fetches code that loads on first use. */
export async function loadCode<Code>(load: () => Promise<Code>): Promise<Code> {
  const [code] = await codeInTime(Promise.all([insistOn(load), companion()]));
  return code;
}
