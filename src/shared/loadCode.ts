import { pause } from './pause.ts';

const PAUSES = [500, 2000];

/** Fetches code that loads on first use. A line that breaks for a moment costs a moment, not the screen. */
export async function loadCode<Code>(load: () => Promise<Code>, [wait, ...later] = PAUSES): Promise<Code> {
  try {
    return await load();
  } catch (error) {
    if (wait === undefined) throw error;
    await pause(wait);
    return loadCode(load, later);
  }
}
