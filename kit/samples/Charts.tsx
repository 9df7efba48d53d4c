import { useRef, useState } from 'react';

import { saveByLink } from '../../src/shared/links/saveByLink.ts';
import { BarChart } from '../../src/ui/charts/BarChart.tsx';
import { Doughnut } from '../../src/ui/charts/Doughnut.tsx';
import { drawingFile, pictureFile } from '../../src/ui/charts/saveDrawing.ts';
import { TimeLine, type Series } from '../../src/ui/charts/TimeLine.tsx';

const days = Array.from({ length: 31 }, (_, index) => ({
  id: `day-${index}`,
  label: `${index + 1}.`,
  value: (index * 7919) % 23,
  tip: new Date(2024, 2, index + 1).toLocaleDateString('en'),
}));

const sizes = ['Zero', 'One', 'Two', 'Three to five', 'Six to ten', '10 or more'].map((label, index) => ({
  id: label,
  label,
  value: [0, 12, 420, 131, 4, 37][index]!,
}));

const states = [
  { id: 'finished', label: 'Completed', value: 12, colour: '#60d394' },
  { id: 'running', label: 'In progress', value: 5, colour: '#fbc02d' },
  { id: 'pending', label: 'Pending', value: 9, colour: '#75cced' },
];

const samplesOf = (shift: number) =>
  Array.from({ length: 60 }, (_, index) => ({
    date: new Date(2024, 2, 1, 8, index * 20),
    value: ((index * 31) % 7) + shift,
  }));
const series: Series[] = [
  {
    id: 'calls',
    label: 'Calls',
    points: samplesOf(0),
    colour: 'rgb(60, 103, 150)',
    fill: 'rgba(60, 103, 150, 0.8)',
    isStepped: true,
  },
  {
    id: 'missed',
    label: 'Calls and missed calls',
    points: samplesOf(2),
    colour: 'rgba(220, 30, 50, 0.7)',
    fill: 'rgba(220, 30, 50, 0.3)',
    isStepped: true,
    dashes: '6 3',
  },
  { id: 'users', label: 'Users', points: samplesOf(5), colour: 'currentColor', startsHidden: true },
];

export default function ChartsSample() {
  const bars = useRef<SVGSVGElement>(null);
  const line = useRef<SVGSVGElement>(null);
  const [chosen, setChosen] = useState(0);
  return (
    <div className="stage-column">
      <BarChart
        ref={bars}
        name="Calls a day"
        bars={days}
        bottomTitle="Day"
        leftTitle="Number of calls"
        height={400}
        onChoose={setChosen}
      />
      <div className="stage-row">
        <button
          className="button"
          type="button"
          onClick={() => saveByLink(drawingFile(bars.current!), 'image.svg')}
        >
          Save the bars
        </button>
        <span>Chosen: {days[chosen]!.label}</span>
      </div>
      <Doughnut name="Participants" slices={sizes} height={350} />
      <Doughnut name="Trainings" slices={states} height={400} />
      <TimeLine
        ref={line}
        title="Usage History"
        series={series}
        from={new Date(2024, 2, 1, 8)}
        to={new Date(2024, 2, 2, 4)}
        bottomTitle="Date"
        leftTitle="Amount"
        emptyText="No calls in this time."
        height={400}
        writeTick={(date) => date.toLocaleString('en', { dateStyle: 'medium', timeStyle: 'short' })}
        writeDate={(date) => date.toLocaleString('en', { dateStyle: 'long', timeStyle: 'short' })}
      />
      <button
        className="button"
        type="button"
        onClick={() =>
          void pictureFile(line.current!).then((file) => saveByLink(file, 'chart_download.jpeg'))
        }
      >
        Save the line
      </button>
    </div>
  );
}
