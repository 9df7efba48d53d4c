/*
 * Draws slices as a ring in the room that ChartBox measures. Slices above zero become arcs, and
 * layOut turns the width into radius, centre and legend position for both the tool tip and the
 * drawing. Arcs are counted separately from `slices`: pointing goes by the place among the arcs,
 * while shade and pattern go by the place in `slices`, so that ring and legend agree.
 */
import { arc, pie, type PieArcDatum } from 'd3-shape';
import { useId, type Ref } from 'react';

import { ChartBox } from './ChartBox.tsx';
import { Legend, legendHeight } from './Legend.tsx';
import { textWidth } from './measure.ts';
import { patternAt, Patterns } from './Pattern.tsx';
import { shadesFor } from './shades.ts';
import { useMarks } from './useMarks.ts';

const MARGIN = 40;
const LEGEND_MARGIN = 12;
const GROWTH = 8;
const TEXT_SIZE = 14;

export interface Slice {
  id: string;
  label: string;
  value: number;
  /** A light CSS colour, for the value is written on it in black; without one a shade of the primary colour. */
  colour?: string;
}

interface DoughnutProps {
  /** What the chart is about, for those who can't see it. */
  name: string;
  slices: readonly Slice[];
  /** The height with the legend, in px. */
  height: number;
  /** The tool tip of a slice; its label and value unless told. */
  writeTip?: ((slice: Slice) => string) | undefined;
  ref?: Ref<SVGSVGElement>;
}

/**
 * `sortValues(null)` keeps the order given, where d3 would otherwise begin with the largest, so
 * ring and legend run alike. The gap between slices is 2 degrees, in radians.
 */
const spread = pie<Slice>()
  .sortValues(null)
  .value(({ value }) => value)
  .padAngle((2 * Math.PI) / 180);

const writeSlice = ({ label, value }: Slice) => `${label}: ${value}`;

/** Slices too thin for their value have it in the legend. */
const holdsValue = ({ startAngle, endAngle, data }: PieArcDatum<Slice>, radius: number) =>
  (endAngle - startAngle) * radius * 0.7 > Math.max(TEXT_SIZE, textWidth(String(data.value), TEXT_SIZE));

/** Parts of a whole as a ring, each with its value on it, and a legend below. */
export function Doughnut({ name, slices, height, writeTip = writeSlice, ref }: DoughnutProps) {
  const id = useId();
  const shades = shadesFor(slices.length);
  const arcs = spread(slices.filter(({ value }) => value > 0));
  const { pointed, leave, markAt } = useMarks(arcs.length);

  const layOut = (width: number) => {
    const legendTop = height - legendHeight(slices.length, width);
    // The height between the margins must also hold a pointed slice, which grows by GROWTH. With
    // 600 by 400 px and four slices the legend begins at 337, so the radius is (337 - 12 - 40) / 2
    // - 4 = 138.5, and a grown slice ends at 325 at the lowest, just LEGEND_MARGIN above the
    // legend. The outer Math.max keeps the radius positive in a tiny box.
    const radius = Math.max(
      GROWTH,
      Math.min(width / 2 - MARGIN, (legendTop - LEGEND_MARGIN - MARGIN) / 2 - GROWTH / 2),
    );
    const shape = arc<PieArcDatum<Slice>>()
      .innerRadius(radius * 0.4)
      .cornerRadius(6)
      .outerRadius(radius);
    return { legendTop, radius, shape, x: width / 2, y: MARGIN + radius };
  };

  return (
    <ChartBox
      onLeave={leave}
      tip={(width) => {
        // -1 finds no arc, so there is no tip while nothing is pointed at.
        const slice = arcs[pointed ?? -1];
        if (!slice) return undefined;
        const { shape, x, y } = layOut(width);
        const [dx, dy] = shape.centroid(slice);
        return { x: x + dx, y: y + dy - TEXT_SIZE, content: writeTip(slice.data) };
      }}
    >
      {(width) => {
        const { legendTop, radius, shape, x, y } = layOut(width);
        return (
          <svg ref={ref} width={width} height={height} role="group" aria-label={name}>
            <defs>
              <Patterns id={id} count={slices.length} />
            </defs>
            <g transform={`translate(${x} ${y})`}>
              {arcs.map((slice, index) => {
                const { data } = slice;
                const place = slices.indexOf(data);
                // `outerRadius` changes the shared generator and returns it, so each slice sets it
                // anew; otherwise those after the pointed one would grow too. The centroid below
                // is read after that, which moves a grown slice's value outwards by half of
                // GROWTH.
                const path =
                  (index === pointed ? shape.outerRadius(radius + GROWTH) : shape.outerRadius(radius))(
                    slice,
                  ) ?? undefined;
                const [textX, textY] = shape.centroid(slice);
                return (
                  <g
                    key={data.id}
                    className="chart-slice"
                    role="img"
                    aria-label={[...new Set([writeSlice(data), writeTip(data)])].join('. ')}
                    {...markAt(index)}
                  >
                    <path
                      className="chart-mark"
                      d={path}
                      style={data.colour ? { fill: data.colour } : { fillOpacity: shades[place] }}
                    />
                    <path d={path} fill={patternAt(id, place)} />
                    {holdsValue(slice, radius) && (
                      <text
                        className={`chart-value is-on-slice${data.colour ? ' is-on-colour' : ''}`}
                        x={textX}
                        y={textY}
                        dy="0.35em"
                        textAnchor="middle"
                      >
                        {data.value}
                      </text>
                    )}
                  </g>
                );
              })}
            </g>
            <Legend
              top={legendTop}
              width={width}
              entries={slices.map(({ label, ...slice }, place) => {
                // Found by id, as the destructuring above made a new object. A slice of zero has
                // no arc and keeps its bare label.
                const drawn = arcs.find(({ data }) => data.id === slice.id);
                return {
                  id: slice.id,
                  label: drawn && !holdsValue(drawn, radius) ? `${label} (${slice.value})` : label,
                  colour: slice.colour,
                  shade: shades[place],
                  pattern: patternAt(id, place),
                };
              })}
            />
          </svg>
        );
      }}
    </ChartBox>
  );
}
