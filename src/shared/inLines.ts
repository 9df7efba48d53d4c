/** In ms: the time to read why a file was refused. */
export const REFUSAL_TIME = 6000;
/** In ms: the time to read one more line. */
const LINE_TIME = 1500;
/** So many files with the same trouble are all named. Of more, only the first is. */
const MOST_NAMES = 5;

/** What is said of a file. */
export interface FileNotice {
  text: string;
  name: string;
}

/** Several notices as one toast, each said once. `delay` is the time for a single one. */
export function inLines(notices: readonly FileNotice[], delay: number): { text: string; delay: number } {
  const troubles = new Map<string, FileNotice[]>();
  for (const notice of notices) {
    const trouble = notice.text.replace(notice.name, '');
    troubles.set(trouble, [...(troubles.get(trouble) ?? []), notice]);
  }
  const lines = new Set(
    [...troubles.values()].flatMap(([first, ...others]) =>
      others.length < MOST_NAMES
        ? [first!, ...others].map(({ text }) => text)
        : first!.text.replace(first!.name, (name) => `${name} (+${others.length})`),
    ),
  );
  return { text: [...lines].join('\n'), delay: delay + (lines.size - 1) * LINE_TIME };
}
