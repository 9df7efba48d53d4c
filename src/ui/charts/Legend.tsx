/*
 * Places the entries of a legend in centred rows and draws each as a symbol above its label.
 * layOut decides rows, columns and item width both for legendHeight, by which a chart can reserve
 * room beforehand, and for Legend itself, so the two need the same count and width to agree. With
 * `onToggle` the entries also act as switches, whose state stays with the caller.
 */
import type { KeyboardEvent } from 'react';

import { breakLines } from './measure.ts';

const ITEM_WIDTH = 100;
const LEAST_WIDTH = 88;
const GAP = 10;
const SYMBOL = 25;
const TEXT_SIZE = 12;
const LINE = 15;
/**
 * Room for the symbol and two lines of label: 25 + 30 + 8 = 63 px.
 */
const ROW = SYMBOL + 2 * LINE + 8;

export interface LegendEntry {
  id: string;
  label: string;
  /** A CSS colour; without one the primary colour in the strength `shade`. */
  colour?: string | undefined;
  shade?: number | undefined;
  /** Drawn over the colour. */
  pattern?: string;
  /** How the edge looks where it is a line of the chart. */
  line?: { stroke: string; strokeDasharray?: string | undefined };
  /** Missing where entries can't be switched. */
  isShown?: boolean;
}

function layOut(count: number, width: number) {
  // n items need n - 1 gaps, hence the extra GAP. In 300 px floor(310 / 98) = 3 fit; four entries
  // then take two rows of two rather than three and one.
  const fitting = Math.max(1, Math.floor((width + GAP) / (LEAST_WIDTH + GAP)));
  const rows = Math.ceil(count / fitting);
  // Without entries there are no rows, and 0 / 0 would give NaN.
  const columns = Math.ceil(count / Math.max(1, rows));
  return { rows, columns, item: Math.min(ITEM_WIDTH, (width + GAP) / columns - GAP) };
}

/** The height of a legend that has `width` px. */
export const legendHeight = (count: number, width: number) => layOut(count, width).rows * ROW;

interface LegendProps {
  entries: readonly LegendEntry[];
  top: number;
  width: number;
  onToggle?(id: string): void;
}

/** Round symbols side by side with their labels below, in as many rows as they need. */
export function Legend({ entries, top, width, onToggle }: LegendProps) {
  const { columns, item } = layOut(entries.length, width);
  return (
    <g transform={`translate(0 ${top})`}>
      {entries.map((entry, index) => {
        const row = Math.floor(index / columns);
        // A last row with fewer entries is centred by itself: of five in 320 px, three fill the
        // first row and two begin at (320 - 2 * 110 + 10) / 2 = 55.
        const inRow = Math.min(columns, entries.length - row * columns);
        const start = (width - inRow * (item + GAP) + GAP) / 2;
        const left = start + (index % columns) * (item + GAP);
        const toggle = onToggle && (() => onToggle(entry.id));
        return (
          <g
            key={entry.id}
            className={`chart-legend-entry${entry.isShown === false ? ' is-off' : ''}`}
            transform={`translate(${left} ${row * ROW})`}
            {...(toggle && {
              role: 'switch',
              'aria-checked': entry.isShown,
              'aria-label': entry.label,
              tabIndex: 0,
              onClick: toggle,
              onKeyDown: (event: KeyboardEvent) => {
                // An SVG group sends no click for these keys as a button does, and Space would
                // scroll the page.
                if (event.key !== 'Enter' && event.key !== ' ') return;
                event.preventDefault();
                toggle();
              },
            })}
          >
            <rect className="chart-hit" width={item} height={ROW - 4} />
            <g transform={`translate(${item / 2} ${SYMBOL / 2})`}>
              <circle
                className="chart-mark"
                r={SYMBOL / 2 - 1}
                style={{
                  ...entry.line,
                  ...(entry.colour ? { fill: entry.colour } : { fillOpacity: entry.shade }),
                }}
              />
              {entry.pattern && <circle r={SYMBOL / 2 - 1} fill={entry.pattern} />}
            </g>
            <text textAnchor="middle" fontSize={TEXT_SIZE}>
              {breakLines(entry.label, item, TEXT_SIZE).map((line, lineIndex) => (
                <tspan key={line} x={item / 2} y={SYMBOL + LINE * (lineIndex + 1)}>
                  {line}
                </tspan>
              ))}
            </text>
          </g>
        );
      })}
    </g>
  );
}
