import { breakLines, textWidth } from './measure.ts';

export const TICK_SIZE = 12;
const LINE = 14;

interface Tick {
  /** In px from the axis' start. */
  at: number;
  label: string;
}

interface BottomAxisProps {
  ticks: readonly Tick[];
  title: string;
  left: number;
  top: number;
  width: number;
  /** Labels wider than this stand in lines. */
  labelWidth?: number;
  /** How far the last label may reach beyond the axis. */
  right?: number;
}

export function BottomAxis(props: BottomAxisProps) {
  const { ticks, title, left, top, width, labelWidth = Infinity, right = Infinity } = props;
  const labels = ticks.map(({ at, label }) => {
    const lines = breakLines(label, labelWidth, TICK_SIZE);
    const widest = Math.max(...lines.map((line) => textWidth(line, TICK_SIZE)));
    return { at: Math.min(at, width + right - widest / 2), lines };
  });
  const most = Math.max(1, ...labels.map(({ lines }) => lines.length));
  return (
    <g className="chart-axis" transform={`translate(${left} ${top})`} aria-hidden="true">
      <path d={`M0 0.5 H${width}`} />
      {labels.map(({ at, lines }) => (
        <text key={at} textAnchor="middle">
          {lines.map((line, index) => (
            <tspan key={line} x={at} y={18 + LINE * index}>
              {line}
            </tspan>
          ))}
        </text>
      ))}
      <text className="chart-axis-title" x={width / 2} y={26 + LINE * most} textAnchor="middle">
        {title}
      </text>
    </g>
  );
}

interface LeftAxisProps {
  /** Measured from the top of the axis; each draws a line across the chart. */
  ticks: readonly Tick[];
  title: string;
  left: number;
  top: number;
  width: number;
  height: number;
}

export function LeftAxis({ ticks, title, left, top, width, height }: LeftAxisProps) {
  const widest = Math.max(...ticks.map(({ label }) => textWidth(label, TICK_SIZE)));
  return (
    <g className="chart-axis" transform={`translate(${left} ${top})`} aria-hidden="true">
      {ticks.map(({ at, label }) => (
        <g key={label}>
          <path className="chart-grid" d={`M0 ${Math.round(at) + 0.5} H${width}`} />
          <text x={-8} y={at} dy="0.35em" textAnchor="end">
            {label}
          </text>
        </g>
      ))}
      <text
        className="chart-axis-title"
        textAnchor="middle"
        transform={`translate(${-widest - 20} ${height / 2}) rotate(-90)`}
      >
        {title}
      </text>
    </g>
  );
}
