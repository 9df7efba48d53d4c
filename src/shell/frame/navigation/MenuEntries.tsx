import { Icon } from '../../../ui/icons/Icon.tsx';
import { useAccess } from '../../components/useAccess.ts';
import { useSignOut } from '../../components/useSignOut.ts';
import type { FeatureRecord } from '../../core/catalogue/feature.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { isActiveEntry } from './navigation.ts';
import { openEntry } from './openEntry.ts';

interface MenuEntriesProps {
  ids: string[];
  isHidden?(id: string): boolean;
  isDisabled?(id: string): boolean;
}

/** A button for each feature that the person may open. How they look is up to what stands around them. */
export function MenuEntries({ ids, isHidden, isDisabled }: MenuEntriesProps) {
  const shell = useShell();
  const t = useTexts();
  const feature = useAccess();
  const signOut = useSignOut();
  const current = feature.getCurrent().feature;

  // Signing out opens nothing, so its feature is open to nobody.
  const isOffered = ({ id, isAccessable }: FeatureRecord) =>
    id === 'LOGOUT' ? shell.auth.isLoggedIn() : isAccessable?.() && !isHidden?.(id);

  return (feature.getFeatures(ids) as FeatureRecord[])
    .filter(isOffered)
    .map(({ id, i18n, icon, description }) => {
      const title = t(i18n ?? '');
      const isActive = isActiveEntry(id, current);
      return (
        <button
          key={id}
          type="button"
          className={isActive ? 'menu-entry is-active' : 'menu-entry'}
          title={description ? `${title}: ${t(description)}` : title}
          aria-label={title}
          aria-current={isActive ? 'page' : undefined}
          disabled={isDisabled?.(id)}
          onClick={() => openEntry(shell, id, () => void signOut())}
        >
          <Icon name={icon ?? ''} />
          <span className="menu-entry-title">{title}</span>
        </button>
      );
    });
}
