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

/** Returns 2 when every second label can be written without touching the next, and so on. They stand `step` px apart. */
export function labelEvery(labels: readonly string[], step: number, fontSize: number): number {
  const widest = Math.max(0, ...labels.map((label) => textWidth(label, fontSize)));
  return Math.max(1, Math.ceil((widest + fontSize / 2) / step));
}

/** The ticks without labels that would touch the one before: the steps of a calendar differ in length. */
export function keepApart<Tick extends { at: number }>(ticks: readonly Tick[], distance: number): Tick[] {
  const kept: Tick[] = [];
  for (const tick of ticks) if (tick.at - (kept.at(-1)?.at ?? -Infinity) >= distance) kept.push(tick);
  return kept;
}

/** At most `count` whole numbers from 0 to the first one that `top` does not exceed. */
export function wholeTicks(top: number, count: number): number[] {
  const rough = Math.max(1, top / Math.max(1, count - 1));
  const power = 10 ** Math.floor(Math.log10(rough));
  const step = [1, 2, 5, 10].map((factor) => factor * power).find((size) => size >= rough && size % 1 === 0)!;
  const last = Math.max(1, Math.ceil(top / step));
  return Array.from({ length: last + 1 }, (_, index) => index * step);
}

/** What a drawing can show of many points: in each column of pixels the first, the lowest, the highest and the last. */
export function thinOut<Point extends { value: number }>(
  points: readonly Point[],
  across: (point: Point) => number,
): Point[] {
  const kept: Point[] = [];
  for (let start = 0, end = 0; start < points.length; start = end) {
    const column = Math.floor(across(points[start]!));
    let [low, high] = [start, start];
    for (end = start + 1; end < points.length && Math.floor(across(points[end]!)) === column; end++) {
      if (points[end]!.value < points[low]!.value) low = end;
      if (points[end]!.value > points[high]!.value) high = end;
    }
    const places = new Set([start, low, high, end - 1].toSorted((one, other) => one - other));
    for (const place of places) kept.push(points[place]!);
  }
  return kept;
}
