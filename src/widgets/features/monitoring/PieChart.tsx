import { Doughnut, type Slice } from '../../../ui/charts/Doughnut.tsx';
import { useTexts } from '../../app/useWidgets.ts';

interface PieChartProps {
  title?: string;
  /** The chart's name, where its title stands elsewhere. */
  name?: string;
  slices: readonly Slice[];
  writeTip?(slice: Slice): string;
}

/** Shares of a whole, or a word that there is nothing to share. */
export function PieChart({ title = '', name = title, slices, writeTip }: PieChartProps) {
  const t = useTexts();
  const isEmpty = slices.reduce((sum, { value }) => sum + value, 0) <= 0;
  return (
    <div className={`monitoring-pie${isEmpty ? ' is-empty' : ''}`}>
      {title && <h3>{title}</h3>}
      {isEmpty ? (
        <p>{t('chart.pie.no-data')}</p>
      ) : (
        <Doughnut name={name} slices={slices} height={350} writeTip={writeTip} />
      )}
    </div>
  );
}
