import type { SessionStatistics } from '../../../protocol/monitoring.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { useTexts } from '../../app/useWidgets.ts';
import { formatDuration } from '../../app/utilities.ts';

interface TileProps {
  icon: string;
  text: string;
  value: string | number;
}

/** One figure. */
export function Tile({ icon, text, value }: TileProps) {
  return (
    <div className="monitoring-tile">
      <span className="monitoring-tile-icon">
        <Icon name={icon} size={32} />
      </span>
      <span>{text}</span>
      <strong>{value}</strong>
    </div>
  );
}

/** Figures that belong together, each with its title below. */
export function CombinedTile({ figures }: { figures: readonly (readonly [title: string, value: number])[] }) {
  return (
    <dl className="monitoring-tile is-combined">
      {figures.map(([title, value]) => (
        <div key={title}>
          <dt>{title}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

type Summary = Pick<SessionStatistics, 'totalCallDuration' | 'avgCallDuration' | 'numberOfCalls'>;

export function SummaryTiles({ totalCallDuration, avgCallDuration, numberOfCalls }: Summary) {
  const t = useTexts();
  return (
    <div className="monitoring-tiles">
      <Tile
        icon="access_time"
        text={t('monitoring.call-statistic.acumulated-session-duration')}
        value={formatDuration(totalCallDuration)}
      />
      <Tile
        icon="access_time"
        text={t('monitoring.call-statistic.average-session-duration')}
        value={formatDuration(avgCallDuration)}
      />
      <Tile
        icon="phone_in_talk"
        text={t('monitoring.call-statistic.amount-of-sessions')}
        value={numberOfCalls ?? 0}
      />
    </div>
  );
}
