import { Icon } from '../../ui/Icon.tsx';
import type { FeatureRecord } from '../core/services.ts';
import { useShell } from '../core/useShell.ts';
import { dashboardFeatures } from './dashboardFeatures.ts';
import { useAccess } from './useAccess.ts';
import { useTexts } from './useTexts.ts';

/** The start page: a tile for everything that this person may open. */
export default function Dashboard() {
  const { platform, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();

  const ids = dashboardFeatures(platform, storage.app.features.dashboard.disabled);
  const tiles = feature.getFeatures(ids).filter((entry) => entry.isAccessable());
  return (
    <div className="dashboard">
      <h1 className="visually-hidden">{t('feature.title.dashboard')}</h1>
      {tiles.map((entry) => (
        <FeatureTile key={entry.id} feature={entry} />
      ))}
    </div>
  );
}

function FeatureTile({ feature }: { feature: Partial<FeatureRecord> }) {
  const { feature: features } = useShell();
  const t = useTexts();
  const { id = '', icon } = feature;
  const title = t(feature.i18n ?? '');
  const description = t(feature.description ?? '');
  return (
    <button
      type="button"
      className="feature-tile"
      title={`${title}: ${description}`}
      onClick={() => features.open(id)}
      vuzix-focus="true"
    >
      <span className="feature-tile-icon">{icon && <Icon name={icon} size={36} />}</span>
      <span className="feature-tile-title">{title}</span>
      {/* Read as the tooltip, after the name. */}
      <span className="feature-tile-text" aria-hidden="true">
        {description}
      </span>
    </button>
  );
}
