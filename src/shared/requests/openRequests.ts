/** Requests that only read, and whose answer has not begun to arrive. */
export const questions = new Set<AbortController>();
/** Requests that only read, and whose answer is arriving. */
export const answers = new Set<AbortController>();
/** Requests that nobody may cut off: they may change something on the server, or give it much to do. */
export const changes = new Set<unknown>();
/** For each form on its way, what gives it up unless it soon moves. */
export const forms = new Set<() => void>();
/** Code that somebody waits for, with the time of the question. */
export const awaitedCode = new Map<unknown, number>();

/** Ends a question on a line that was lost, and asks it on the next. */
export const ANEW = 'The line is another one.';
