/** Near enough to place labels by: truly measuring them would lay the page out once more for each. */
export function textWidth(text: string, fontSize: number): number {
  let width = 0;
  for (const character of text) width += character > '\u2e7f' ? 1 : 0.56;
  return width * fontSize;
}

/** The words of a label in lines no wider than `width`, as far as its words allow. */
export function breakLines(text: string, width: number, fontSize: number): string[] {
  const lines: string[] = [];
  for (const word of text.split(' ')) {
    const longer = lines.length > 0 ? `${lines.at(-1)} ${word}` : word;
    if (lines.length > 0 && textWidth(longer, fontSize) <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}

/** Of labels that stand `step` px apart every how many-th can be written without touching the next. */
export function labelEvery(labels: readonly string[], step: number, fontSize: number): number {
  const widest = Math.max(0, ...labels.map((label) => textWidth(label, fontSize)));
  return Math.max(1, Math.ceil((widest + fontSize / 2) / step));
}

/** At most `count` whole numbers from 0 to the first one that `top` does not exceed. */
export function wholeTicks(top: number, count: number): number[] {
  const rough = Math.max(1, top / Math.max(1, count - 1));
  const power = 10 ** Math.floor(Math.log10(rough));
  const step = [1, 2, 5, 10].map((factor) => factor * power).find((size) => size >= rough && size % 1 === 0)!;
  const last = Math.max(1, Math.ceil(top / step));
  return Array.from({ length: last + 1 }, (_, index) => index * step);
}
