/** What tells one mark from the next without colours; the first one is plain. */
const DRAWINGS = [
  undefined,
  'M-2 2 L2 -2 M0 8 L8 0 M6 10 L10 6',
  'M0 4 H8',
  'M2 3 h2 M6 7 h2',
  'M4 0 V8',
  'M0 4 H8 M4 0 V8',
] as const;

/** Several patterns, for a drawing's `defs`. */
export function Patterns({ id, count }: { id: string; count: number }) {
  return DRAWINGS.slice(0, count).map(
    (drawing) =>
      drawing && (
        <pattern
          key={drawing}
          id={`${id}-${DRAWINGS.indexOf(drawing)}`}
          width="8"
          height="8"
          patternUnits="userSpaceOnUse"
        >
          <path d={drawing} className="chart-pattern" />
        </pattern>
      ),
  );
}

/** The fill of the mark at a place, over its colour. */
export const patternAt = (id: string, index: number) =>
  index % DRAWINGS.length === 0 ? 'none' : `url(#${id}-${index % DRAWINGS.length})`;
