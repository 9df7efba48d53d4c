import { useMemo, useRef, useState } from 'react';

import { BarChart } from '../../../../ui/charts/BarChart.tsx';
import { drawingFile } from '../../../../ui/charts/saveDrawing.ts';
import { focusMark } from '../../../../ui/charts/useMarks.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { saveFile } from '../../../app/saveFile.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import type { Sessions } from '../monitoringSlice.ts';
import { writePeriod, writeShortPeriod } from '../writeDates.tsx';
import { neighbour, offered, viewOf } from './drillDown.ts';
import { INTERVALS, peaksOf, seriesOf, startsOf, type Merge, type Period } from './series.ts';

const sum: Merge = (before, value) => before + value;

/** What the two charts count, and how. */
const CHARTS = {
  usage: {
    name: 'call-usage-barchart',
    title: 'monitoring.call-statistic.session-graph',
    leftTitle: 'monitoring.call-statistic.chart-number-of-calls',
    hasHours: true,
    pointsOf: startsOf,
    merge: sum,
  },
  concurrent: {
    name: 'concurrent-calls-chart',
    title: 'monitoring.call-statistic.concurrent-session-graph',
    leftTitle: 'monitoring.call-statistic.concurrent-session-graph.axis-left',
    hasHours: false,
    pointsOf: peaksOf,
    merge: Math.max,
  },
} as const;

interface CallChartProps extends Period {
  kind: keyof typeof CHARTS;
  sessions: Sessions['data'];
}

/** Sessions over time. A press on a bar divides its time further; the way back and to its neighbours stands above. */
export function CallChart({ kind, sessions, startDate, endDate }: CallChartProps) {
  const t = useTexts();
  const { language } = useKit();
  const widgets = useWidgets();
  const drawing = useRef<SVGSVGElement>(null);
  const downloadChartSVG = (chart: SVGSVGElement) => saveFile(widgets, drawingFile(chart), 'image.svg');
  const { name, title, leftTitle, hasHours, pointsOf, merge } = CHARTS[kind];
  const whole = viewOf({ startDate, endDate }, hasHours);
  const [views, setViews] = useState([whole]);

  // The counts zoom out with every new list of sessions, the peaks only with a new period.
  const source = kind === 'usage' ? sessions : `${Number(startDate)} ${Number(endDate)}`;
  const [shownSource, setShownSource] = useState(source);
  if (source !== shownSource) {
    setShownSource(source);
    setViews([whole]);
  }

  const view = views.at(-1)!;
  const points = useMemo(() => pointsOf(sessions), [pointsOf, sessions]);
  const bars = useMemo(
    () => seriesOf(view.interval, view, points, merge, language),
    [view, points, merge, language],
  );

  const replace = (next: typeof view) => setViews([...views.slice(0, -1), next]);
  const { indexBy } = INTERVALS[view.interval];
  const isFinest = view.interval === (hasHours ? 'HOURLY' : 'DAILY');
  const [previous, next] = [neighbour(view, -1), neighbour(view, 1)];

  return (
    <section className="monitoring-chart">
      <h2>{t(title)}</h2>
      <div className="monitoring-chart-tools">
        {views.length > 1 && (
          <>
            <IconButton
              icon="zoom_out"
              label={t('monitoring.call-statistic.bar-zoom-out')}
              onClick={({ detail }) => {
                setViews(views.slice(0, -1));
                // This button goes now, and the focus of the keys would go with it.
                if (detail === 0 && views.length === 2) focusMark(drawing.current);
              }}
            />
            <IconButton
              icon="chevron_left"
              label={writePeriod(previous, language)}
              disabled={view.startDate <= startDate}
              onClick={() => replace(previous)}
            />
            <IconButton
              icon="chevron_right"
              label={writePeriod(next, language)}
              disabled={view.endDate >= endDate}
              onClick={() => replace(next)}
            />
            <output>{writePeriod(view, language)}</output>
          </>
        )}
        <span className="monitoring-intervals">
          {offered(view, hasHours).map((interval) => (
            <button
              key={interval}
              type="button"
              className="bar-button"
              aria-pressed={interval === view.interval}
              onClick={() => replace({ ...view, interval })}
              vuzix-focus="true"
            >
              {t(`monitoring.call-statistic.chart.${interval.toLowerCase()}`)}
            </button>
          ))}
        </span>
        <IconButton
          icon="download"
          label={t('reusable.pdf.download')}
          onClick={() => drawing.current && downloadChartSVG(drawing.current)}
        />
      </div>
      <div className="monitoring-bars">
        {bars.every(({ value }) => value === 0) && <p>{t('monitoring.call-statistic.no-data')}</p>}
        <BarChart
          ref={drawing}
          name={name}
          bottomTitle={t(`monitoring.call-statistic.chart.${indexBy}`)}
          leftTitle={t(leftTitle)}
          height={400}
          bars={bars.map(({ label, value, ...period }) => ({
            id: indexBy === 'hour' ? label : String(period.startDate.getTime()),
            label,
            value,
            tip: indexBy === 'hour' ? undefined : writeShortPeriod(period, language),
          }))}
          onChoose={isFinest ? undefined : (place) => setViews([...views, viewOf(bars[place]!, hasHours)])}
        />
      </div>
    </section>
  );
}
