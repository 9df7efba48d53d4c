import { useCallback, useRef, useState } from 'react';

import { writeDate, writeMoment, writeTime } from '../../../../shared/dates.ts';
import { pictureFile } from '../../../../ui/charts/saveDrawing.ts';
import { TimeLine } from '../../../../ui/charts/TimeLine.tsx';
import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { DateField } from '../../../../ui/inputs/dates/DateField.tsx';
import { PendingRecords } from '../../../components/records/PendingRecords.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import { saveFile } from '../../../core/files/saveFile.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { ViewFrame } from '../ViewFrame.tsx';
import { csvOf, INTERVALS, moved, pointsOf, readSamples, untilNow, type Interval } from './usageRules.ts';

import './usage.css';

const TEXT = 'directive.usageHistory.text';

/** How the platform was used over time, as a chart of the interval that is chosen. */
export default function UsageHistory() {
  const shell = useShell();
  const { http, logger, texts, toast } = shell;
  const t = useTexts();
  const drawing = useRef<SVGSVGElement>(null);
  const [today] = useState(() => untilNow(INTERVALS.today));
  const { view: interval, change: setInterval } = useBookmark<Interval>('ADMIN usage-history', today);
  const loadAll = useCallback(
    async (signal: AbortSignal) => {
      const { data } = await http.call('GET /api/usage/', { signal });
      return readSamples(data);
    },
    [http],
  );
  const list = useRecords(loadAll);
  const { records } = list;
  const usageTrackingData = Array.isArray(records) ? records : [];
  const { startDate, endDate } = interval;

  const { calls, withMissed, users } = pointsOf(usageTrackingData, { startDate, endDate });
  const series = [
    {
      id: 'calls',
      label: t(`${TEXT}.calls`),
      points: calls,
      colour: 'rgb(60, 103, 150)',
      fill: 'rgba(60, 103, 150, 0.8)',
      isStepped: true,
    },
    {
      id: 'missedcalls',
      label: t(`${TEXT}.missedcalls`),
      points: withMissed,
      colour: 'rgba(220, 30, 50, 0.7)',
      fill: 'rgba(220, 30, 50, 0.3)',
      isStepped: true,
      dashes: '6 3',
    },
    {
      id: 'users',
      label: t(`${TEXT}.users`),
      points: users,
      colour: 'currentColor',
      dashes: '2 3',
      startsHidden: true,
    },
  ];

  const language = texts.language.get();
  const save = async (file: Blob | Promise<Blob>, name: string) => {
    try {
      await saveFile(await file, name, false, shell);
    } catch (error) {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
    }
  };
  const downloadCanvasContent = () =>
    drawing.current && void save(pictureFile(drawing.current), 'chart_download.jpeg');
  const exportToCsv = () => {
    const file = new Blob([csvOf(usageTrackingData)], { type: 'text/csv;charset=utf-8' });
    void save(file, 'usage_export.csv');
  };

  /** A date that is half typed changes nothing yet. */
  const choose = (name: keyof Interval, date: Date | null) =>
    date?.getTime() && setInterval({ ...interval, [name]: date });

  const hasData = usageTrackingData.length > 0;
  const actions = (
    <>
      <button
        type="button"
        className="bar-button"
        disabled={!hasData}
        onClick={downloadCanvasContent}
        vuzix-focus="true"
      >
        <Icon name="file:cloud_download" />
        {t(`${TEXT}.download`)}
      </button>
      <button
        type="button"
        className="bar-button"
        disabled={!hasData}
        onClick={exportToCsv}
        vuzix-focus="true"
      >
        <Icon name="communication:import_export" />
        {t(`${TEXT}.exportContent`)}
      </button>
    </>
  );
  // The buttons set minutes between the steps, which must not show as an error.
  const bounds = {
    error: false,
    withTime: true,
    minutesStep: 5,
    isPickedOnly: true,
    // The day as the language writes it.
    format: 'L H:mm',
    min: usageTrackingData[0]?.date,
  };
  return (
    <ViewFrame actions={actions}>
      <div className="usage-intervals">
        {(['today', 'thisweek', 'thismonth'] as const).map((name) => (
          <button
            key={name}
            type="button"
            className="bar-button"
            onClick={() => {
              setInterval(untilNow(INTERVALS[name]));
              void list.load();
            }}
            vuzix-focus="true"
          >
            {t(`${TEXT}.${name}`)}
          </button>
        ))}
      </div>
      <div className="usage-interval">
        <IconButton
          icon="navigation:chevron_left"
          label={t(`${TEXT}.earlier`)}
          onClick={() => setInterval(moved(interval, -1))}
        />
        <DateField
          {...bounds}
          label={t(`${TEXT}.fromdate`)}
          value={startDate}
          onChange={(date) => choose('startDate', date)}
        />
        <DateField
          {...bounds}
          label={t(`${TEXT}.todate`)}
          value={endDate}
          onChange={(date) => choose('endDate', date)}
        />
        <IconButton
          icon="navigation:chevron_right"
          label={t(`${TEXT}.later`)}
          onClick={() => setInterval(moved(interval, 1))}
        />
      </div>
      {!Array.isArray(records) && <PendingRecords {...list} />}
      {Array.isArray(records) && (
        <div className="usage-chart">
          <TimeLine
            ref={drawing}
            title={t('feature.title.usage_history')}
            series={series}
            from={startDate}
            to={endDate}
            height={400}
            bottomTitle={t(`${TEXT}.date`)}
            leftTitle={t(`${TEXT}.amount`)}
            emptyText={t(`${TEXT}.noCalls`)}
            writeTick={(date) => writeMoment(date, language)}
            writeDate={(date) => `${writeDate(date, language)} ${writeTime(date, language)}`}
          />
        </div>
      )}
    </ViewFrame>
  );
}
