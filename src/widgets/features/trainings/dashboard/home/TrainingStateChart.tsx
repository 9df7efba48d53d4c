import { Doughnut } from '../../../../../ui/charts/Doughnut.tsx';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { useTexts } from '../../../../app/useWidgets.ts';
import type { Counts } from './counts.ts';

const COLOURS = { finished: '#60d394', inProgress: '#fbc02d', pending: '#75cced' } as const;
const STATES = ['finished', 'inProgress', 'pending'] as const;

/** The height by the width of the window, from the widest down. */
const HEIGHTS: [above: number, height: number][] = [
  [1100, 500],
  [800, 450],
  [500, 400],
  [0, 350],
];

/** How many assignments are done, under way and open. */
export function TrainingStateChart({ name, counts }: { name: string; counts: Counts }) {
  const t = useTexts();
  const { width } = useWindowSize();
  const slices = STATES.filter((state) => counts[state] > 0).map((state) => ({
    id: state,
    label: t(`training.dashboard.chart.data.${state}`),
    value: counts[state],
    colour: COLOURS[state],
  }));
  const [, height = 0] = HEIGHTS.find(([above]) => width > above) ?? [];
  return <Doughnut name={name} slices={slices} height={height} />;
}
