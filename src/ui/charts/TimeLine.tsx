import { scaleLinear, scaleTime } from 'd3-scale';
import { area, curveLinear, curveStepAfter, line } from 'd3-shape';
import { memo, useMemo, useState, type KeyboardEvent, type PointerEvent, type Ref } from 'react';

import { BottomAxis, LeftAxis } from './Axes.tsx';
import { ChartBox } from './ChartBox.tsx';
import { Legend, legendHeight } from './Legend.tsx';
import { keepApart, thinOut, wholeTicks } from './measure.ts';

const MARGIN = { top: 48, bottom: 72 };
/** Left and right; a narrow chart needs its width for the lines. */
const sides = (width: number) => (width < 500 ? ([48, 20] as const) : ([70, 40] as const));
/** The distance between the numbers beside the chart. */
const TICK_HEIGHT = 24;
/** A date and its time stand below each other. */
const TICK_WIDTH = 90;

interface Point {
  date: Date;
  value: number;
}

export interface Series {
  id: string;
  label: string;
  /** The points in the order of their dates. */
  points: readonly Point[];
  /** CSS colours; `currentColor` is the page's text colour in both themes. */
  colour: string;
  /** Without it the line alone is drawn. */
  fill?: string;
  /** A value holds until the next point. */
  isStepped?: boolean;
  /** Lengths of dashes and gaps, so that lines differ without their colours. */
  dashes?: string;
  /** Hidden until people press it in the legend. */
  startsHidden?: boolean;
}

interface TimeLineProps {
  /** Stands above the chart, and is the drawing's accessible name. */
  title: string;
  series: readonly Series[];
  from: Date;
  to: Date;
  bottomTitle: string;
  leftTitle: string;
  /** The height with title and legend, in px. */
  height: number;
  /** Stands in place of the lines while there is no point. */
  emptyText: string;
  /** A date below the axis, and one at the head of the tool tip. */
  writeTick(date: Date): string;
  writeDate(date: Date): string;
  ref?: Ref<SVGSVGElement>;
}

/** The place of the date that is nearest to `wanted`. */
function nearest(times: readonly number[], wanted: number): number {
  let low = 0;
  let high = times.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (times[middle]! < wanted) low = middle + 1;
    else high = middle;
  }
  return low > 0 && wanted - times[low - 1]! < times[low]! - wanted ? low - 1 : low;
}

const isShown = ({ id, startsHidden = false }: Series, switched: readonly string[]) =>
  switched.includes(id) === startsHidden;

/** How counts went over time. The legend shows and hides a line; the arrow keys walk from date to date. */
export function TimeLine(props: TimeLineProps) {
  const { title, series, from, to, bottomTitle, leftTitle, height, emptyText, writeTick, writeDate, ref } =
    props;
  const [switched, setSwitched] = useState<readonly string[]>([]);
  const shown = useMemo(() => series.filter((one) => isShown(one, switched)), [series, switched]);

  const times = useMemo(
    () =>
      [...new Set(series.flatMap(({ points }) => points.map(({ date }) => date.getTime())))].toSorted(
        (a, b) => a - b,
      ),
    [series],
  );
  const [pointed, setPointed] = useState<number>();
  const [stop, setStop] = useState(0);
  const current = Math.min(pointed ?? stop, times.length - 1);
  const point = (index: number) => {
    setPointed(index);
    setStop(index);
  };

  const valuesAt = (time: number) =>
    shown.flatMap(({ id, label, points }) => {
      const found = points.find(({ date }) => date.getTime() === time);
      return found ? [{ id, text: `${label}: ${found.value}`, value: found.value }] : [];
    });

  const top = useMemo(() => {
    let highest = 0;
    for (const { points } of shown) for (const { value } of points) highest = Math.max(highest, value);
    return highest;
  }, [shown]);
  const layOut = (width: number) => {
    const [left, right] = sides(width);
    const inner = {
      width: width - left - right,
      height: Math.max(0, height - MARGIN.top - MARGIN.bottom - legendHeight(series.length, width)),
    };
    const ticks = wholeTicks(top, Math.floor(inner.height / TICK_HEIGHT) + 1);
    return {
      left,
      right,
      inner,
      ticks,
      across: scaleTime([from, to], [0, inner.width]),
      up: scaleLinear([0, ticks.at(-1)!], [inner.height, 0]),
    };
  };

  return (
    <ChartBox
      onLeave={() => setPointed(undefined)}
      tip={(width) => {
        const time = times[pointed ?? -1];
        if (time === undefined) return undefined;
        const { left, across, up } = layOut(width);
        const values = valuesAt(time);
        return {
          x: left + across(time),
          y: MARGIN.top + up(Math.max(0, ...values.map(({ value }) => value))),
          content: (
            <>
              {writeDate(new Date(time))}
              {values.map(({ id, text }) => (
                <div key={id}>{text}</div>
              ))}
            </>
          ),
        };
      }}
    >
      {(width) => {
        const { left, right, inner, ticks, across, up } = layOut(width);
        const distance = TICK_WIDTH + 10;
        const dates = keepApart(
          across
            // For fewer it may choose whole months, of which a phone's chart has only one.
            .ticks(Math.max(3, Math.floor(inner.width / distance)))
            .map((date) => ({ at: across(date), label: writeTick(date) })),
          distance,
        );
        const time = times[current];
        return (
          <svg ref={ref} width={width} height={height} role="group" aria-label={title}>
            <text className="chart-title" x={width / 2} y={28} textAnchor="middle">
              {title}
            </text>
            <LeftAxis
              title={leftTitle}
              ticks={ticks.map((value) => ({ at: up(value), label: String(value) }))}
              left={left}
              top={MARGIN.top}
              width={inner.width}
              height={inner.height}
            />
            <g transform={`translate(${left} ${MARGIN.top})`}>
              <Lines series={shown} from={from} to={to} top={ticks.at(-1)!} {...inner} />
              {time === undefined && (
                <text x={inner.width / 2} y={inner.height / 2} textAnchor="middle">
                  {emptyText}
                </text>
              )}
              {pointed !== undefined && time !== undefined && (
                <path className="chart-pointer" d={`M${across(time)} 0 V${inner.height}`} />
              )}
              {time !== undefined && (
                <rect
                  className="chart-hit"
                  width={inner.width}
                  height={inner.height}
                  role="slider"
                  tabIndex={0}
                  aria-label={bottomTitle}
                  aria-valuemin={0}
                  aria-valuemax={times.length - 1}
                  aria-valuenow={current}
                  aria-valuetext={[writeDate(new Date(time)), ...valuesAt(time).map(({ text }) => text)].join(
                    ', ',
                  )}
                  onFocus={() => point(current)}
                  onPointerMove={({ clientX, currentTarget }: PointerEvent) =>
                    point(
                      nearest(
                        times,
                        across.invert(clientX - currentTarget.getBoundingClientRect().left).getTime(),
                      ),
                    )
                  }
                  onKeyDown={(event: KeyboardEvent) => {
                    const next = {
                      ArrowRight: current + 1,
                      ArrowLeft: current - 1,
                      Home: 0,
                      End: times.length - 1,
                    }[event.key];
                    if (next === undefined) return;
                    event.preventDefault();
                    point(Math.min(Math.max(0, next), times.length - 1));
                  }}
                />
              )}
            </g>
            <BottomAxis
              title={bottomTitle}
              ticks={dates}
              labelWidth={TICK_WIDTH}
              left={left}
              right={right}
              top={MARGIN.top + inner.height}
              width={inner.width}
            />
            <Legend
              top={MARGIN.top + inner.height + MARGIN.bottom}
              width={width}
              entries={series.map((one) => ({
                id: one.id,
                label: one.label,
                colour: one.fill ?? one.colour,
                line: { stroke: one.colour, strokeDasharray: one.dashes },
                isShown: isShown(one, switched),
              }))}
              onToggle={(id) =>
                setSwitched(
                  switched.includes(id) ? switched.filter((other) => other !== id) : [...switched, id],
                )
              }
            />
          </svg>
        );
      }}
    </ChartBox>
  );
}

interface LinesProps extends Pick<TimeLineProps, 'series' | 'from' | 'to' | 'height'> {
  /** The value at the upper edge. */
  top: number;
  width: number;
}

/** Long ones take their time: they are drawn anew only when they change. */
const Lines = memo(function Lines({ series, from, to, top, width, height }: LinesProps) {
  const across = scaleTime([from, to], [0, width]);
  const up = scaleLinear([0, top], [height, 0]);
  const x = ({ date }: Point) => across(date);
  const y = ({ value }: Point) => up(value);
  // The first lies on top of the others.
  return series.toReversed().map(({ id, points, colour, fill, isStepped, dashes }) => {
    const curve = isStepped ? curveStepAfter : curveLinear;
    const drawn = thinOut(points, x);
    const ground = fill && area<Point>().curve(curve).x(x).y0(height).y1(y)(drawn);
    return (
      <g key={id}>
        {ground && <path d={ground} style={{ fill }} />}
        <path
          className="chart-line"
          d={line<Point>().curve(curve).x(x).y(y)(drawn) ?? undefined}
          style={{ stroke: colour, strokeDasharray: dashes }}
        />
      </g>
    );
  });
});
