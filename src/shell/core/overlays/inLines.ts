/** In ms: the time to read one more line. */
const LINE_TIME = 1500;

/** Several messages as one toast, each said once. `delay` is the time for a single one. */
export function inLines(messages: readonly string[], delay: number): { text: string; delay: number } {
  const lines = [...new Set(messages)];
  return { text: lines.join('\n'), delay: delay + (lines.length - 1) * LINE_TIME };
}
