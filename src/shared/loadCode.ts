import { pause } from './pause.ts';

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

let companion = async () => {};

/** What an app's later code can't do without comes side by side with it. */
export function bringAlong(load: () => Promise<void>): void {
  companion = load;
}

/** Fetches code that loads on first use. */
export async function loadCode<Code>(load: () => Promise<Code>): Promise<Code> {
  const [code] = await Promise.all([insistOn(load), companion()]);
  return code;
}
