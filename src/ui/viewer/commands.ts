import type { KeyEnd } from '../kit.ts';

/** What can be said to a viewer, and to its player: the commands that have words. */
export type ViewerCommand = KeyEnd<'instructions.run.step.annyang.files.'>;
export type PlayerCommand = KeyEnd<'instructions.run.step.annyang.files.videoplayer.'>;
