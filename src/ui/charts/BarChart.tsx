import { scaleBand, scaleLinear } from 'd3-scale';
import type { KeyboardEvent, Ref } from 'react';

import { BottomAxis, LeftAxis, TICK_SIZE } from './Axes.tsx';
import { ChartBox } from './ChartBox.tsx';
import { labelEvery, textWidth, wholeTicks } from './measure.ts';
import { shadesFor } from './shades.ts';
import { focusMark, useMarks } from './useMarks.ts';

const TOP = 50;
const BOTTOM = 50;
/** Left and right; a narrow chart needs its width for the bars. */
const sides = (width: number) => (width < 500 ? ([48, 8] as const) : ([70, 70] as const));
/** A value is written on bars that are at least this wide and high. */
const LEAST_SIZE = 12;

export interface Bar {
  id: string;
  label: string;
  value: number;
  /** What the label stands for, such as a whole date; the bar's tool tip. */
  tip?: string | undefined;
}

interface BarChartProps {
  /** The drawing's accessible name. */
  name: string;
  bars: readonly Bar[];
  bottomTitle: string;
  leftTitle: string;
  /** In px. */
  height: number;
  /** Somebody wants to see more of a bar, by a click or the Enter key. */
  onChoose?: ((index: number) => void) | undefined;
  ref?: Ref<SVGSVGElement>;
}

/** Counts side by side. */
export function BarChart(props: BarChartProps) {
  const { name, bars, bottomTitle, leftTitle, height, onChoose, ref } = props;
  const { pointed, leave, markAt } = useMarks(bars.length);
  const shades = shadesFor(bars.length);

  const inner = height - TOP - BOTTOM;
  const ticks = wholeTicks(Math.max(0, ...bars.map(({ value }) => value)), 7);
  const up = scaleLinear([0, ticks.at(-1)!], [inner, 0]);
  const across = (width: number) =>
    scaleBand(
      bars.map(({ id }) => id),
      [0, width - sides(width)[0] - sides(width)[1]],
    ).padding(0.3);

  return (
    <ChartBox
      onLeave={leave}
      tip={(width) => {
        const bar = bars[pointed ?? -1];
        if (!bar?.tip) return undefined;
        const scale = across(width);
        const x = sides(width)[0] + scale(bar.id)! + scale.bandwidth() / 2;
        return { x, y: TOP + up(bar.value), content: bar.tip };
      }}
    >
      {(width) => {
        const scale = across(width);
        const size = scale.bandwidth();
        const [left] = sides(width);
        const innerWidth = scale.range()[1];
        const middle = (id: string) => scale(id)! + size / 2;
        const every = labelEvery(
          bars.map(({ label }) => label),
          scale.step(),
          TICK_SIZE,
        );
        return (
          <svg ref={ref} width={width} height={height} role="group" aria-label={name}>
            <LeftAxis
              title={leftTitle}
              ticks={ticks.map((value) => ({ at: up(value), label: String(value) }))}
              left={left}
              top={TOP}
              width={innerWidth}
              height={inner}
            />
            <g transform={`translate(${left} ${TOP})`}>
              {bars.map(({ id, label, value, tip }, index) => {
                const top = up(value);
                const mark = markAt(index);
                const choose = onChoose && (() => onChoose(index));
                return (
                  <g
                    key={id}
                    {...mark}
                    role={choose ? 'button' : 'img'}
                    aria-label={`${bottomTitle} ${label}: ${value}${tip ? `, ${tip}` : ''}`}
                    className={choose && 'chart-choice'}
                    onClick={choose}
                    onKeyDown={(event: KeyboardEvent<SVGGElement>) => {
                      if (event.key === 'Enter' || event.key === ' ') {
                        event.preventDefault();
                        if (!choose) return;
                        focusMark(event.currentTarget.ownerSVGElement);
                        choose();
                      } else mark.onKeyDown(event);
                    }}
                  >
                    <rect
                      className="chart-hit"
                      x={middle(id) - scale.step() / 2}
                      width={scale.step()}
                      height={inner}
                    />
                    <rect
                      className="chart-mark"
                      x={scale(id)}
                      y={top}
                      width={size}
                      height={inner - top}
                      style={{ fillOpacity: shades[index] }}
                    />
                    {size >= Math.max(LEAST_SIZE, textWidth(String(value), TICK_SIZE)) &&
                      inner - top >= LEAST_SIZE && (
                        <text
                          className="chart-value"
                          x={middle(id)}
                          y={(top + inner) / 2}
                          dy="0.35em"
                          textAnchor="middle"
                        >
                          {value}
                        </text>
                      )}
                  </g>
                );
              })}
            </g>
            <BottomAxis
              title={bottomTitle}
              ticks={bars
                .filter((_, index) => index % every === 0)
                .map(({ id, label }) => ({ at: middle(id), label }))}
              left={left}
              top={TOP + inner}
              width={innerWidth}
            />
          </svg>
        );
      }}
    </ChartBox>
  );
}
