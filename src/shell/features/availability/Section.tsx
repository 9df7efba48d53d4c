import { useId, useState, type ReactNode } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

interface SectionProps {
  name: 'presence' | 'absence';
  /** A field in it needs another look. */
  hasFault: boolean;
  onReset(): void;
  children: ReactNode;
}

/** One half of the settings; it folds away. */
export function Section({ name, hasFault, onReset, children }: SectionProps) {
  const t = useTexts();
  const id = useId();
  const [isOpen, setOpen] = useState(true);
  // It stays open then: the first digits may end the fault, and the others are still to come.
  if (hasFault && !isOpen) setOpen(true);
  return (
    <section
      className="availability-section"
      aria-labelledby={`${id}-title`}
      // The browser refuses a half-typed time, and says so only where it can be seen.
      onInvalidCapture={() => setOpen(true)}
    >
      <h3 id={`${id}-title`}>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={id}
          onClick={() => setOpen(!isOpen)}
          vuzix-focus="true"
        >
          <span>{t(`views.profile.availability.${name}`)}</span>
          <Icon name={isOpen ? 'navigation:expand_less' : 'navigation:expand_more'} />
        </button>
      </h3>
      <div id={id} className="availability-fields" hidden={!isOpen}>
        <p>{t(`views.profile.availability.${name}.subTitle`)}</p>
        {children}
        <DialogButton onClick={onReset}>{t('general.button.reset')}</DialogButton>
      </div>
    </section>
  );
}
