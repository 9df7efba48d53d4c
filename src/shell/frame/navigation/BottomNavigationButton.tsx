import { Icon } from '../../../ui/icons/Icon.tsx';
import { Place } from '../../components/Place.tsx';
import type { FeatureRecord } from '../../core/catalogue/feature.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { isActiveEntry, targetOf } from './navigation.ts';

interface BottomNavigationButtonProps {
  feature: FeatureRecord;
  /** Its page is on the way. */
  isBusy?: boolean;
  onOpen?(): void;
}

export function BottomNavigationButton({ feature, isBusy, onOpen }: BottomNavigationButtonProps) {
  const { auth, feature: features } = useShell();
  const t = useTexts();

  const { id, i18n, icon } = feature;
  const title = t(i18n ?? '');
  const isActive = isActiveEntry(id, features.getCurrent().feature);
  const open = () => {
    features.open(targetOf(id, auth.getRole()));
    onOpen?.();
  };
  return (
    <button
      type="button"
      className={isActive ? 'bottom-navigation-button is-active' : 'bottom-navigation-button'}
      title={title}
      aria-busy={isBusy}
      aria-current={isActive ? 'page' : undefined}
      onClick={open}
    >
      <span className="bottom-navigation-icon">
        <Icon name={icon ?? ''} />
        {id === 'CHAT' && <Place name="atChatEntry" />}
      </span>
      <span className="bottom-navigation-title">{title}</span>
    </button>
  );
}
