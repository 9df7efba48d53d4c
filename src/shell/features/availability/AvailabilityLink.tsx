import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createAvailability } from './availability.ts';

/** The quick way in the menu to say that one is away. */
export function AvailabilityLink() {
  const { feature, panels, service } = useShell();
  const t = useTexts();
  if (!feature.getFeature('AVAILABILITY').isAccessable()) return null;

  const show = () => {
    panels.close();
    service(createAvailability).showPopup();
  };
  return (
    <button type="button" className="bar-button menu-link" onClick={show}>
      {t('views.profile.availability.availabilitySettings')}
    </button>
  );
}
