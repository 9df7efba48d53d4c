/*
 * Builds the start page from the features that the platform offers, less those the build disables
 * and those this person has no access to. What remains becomes one button per feature, and a click
 * opens that feature by its id. The banner above depends on the build's settings alone, not on the
 * tiles.
 */
import { Icon } from '../../../ui/icons/Icon.tsx';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { Apart } from '../../components/Place.tsx';
import { StartLoader } from '../../components/StartLoader.tsx';
import { accessible, useAccess } from '../../components/useAccess.ts';
import type { FeatureRecord } from '../../core/catalogue/feature.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { dashboardFeatures } from './dashboardFeatures.ts';

import './dashboard.css';

/**
 * Rendered only when the settings enable a banner, so other builds needn't fetch its code.
 */
const Banner = lazyPart(() => import('./Banner.tsx'));

/** The start page: a tile for everything that this person may open. */
export default function Dashboard() {
  const { platform, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();

  // On glasses with QR_CODE_SCANNER disabled, for example, this is just GET_SERVICE. The access
  // check comes second and can only be answered while rendering, through the hook.
  const ids = dashboardFeatures(platform, storage.app.features.dashboard.disabled);
  const tiles = accessible(feature, ids);
  return (
    <>
      <h1 className="visually-hidden">{t('feature.title.dashboard')}</h1>
      {storage.app.banner?.enabled && (
        <Apart>
          <Banner />
        </Apart>
      )}
      {tiles.length === 0 && <StartLoader />}
      <div className="dashboard">
        {tiles.map((entry) => (
          <FeatureTile key={entry.id} feature={entry} />
        ))}
      </div>
    </>
  );
}

/**
 * The prop is the record of one feature, so the shell's service of the same name is called
 * `features` in here.
 */
function FeatureTile({ feature }: { feature: FeatureRecord }) {
  const { feature: features } = useShell();
  const t = useTexts();
  const { id, icon } = feature;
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
