/*
 * Draws a "more" button and the popover it opens, filled with one BottomNavigationButton for each
 * feature passed in. The browser ties the two together through `popoverTarget` and the generated
 * id, so React holds no open state.
 */
import { useId, useRef } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import type { FeatureRecord } from '../../core/catalogue/feature.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { BottomNavigationButton } from './BottomNavigationButton.tsx';

/** The entries of the bottom bar that found no room in it. */
export function OverflowMenu({ features }: { features: FeatureRecord[] }) {
  const t = useTexts();
  const id = useId();
  // Gives the entries a way to close the popover, which a press inside it would not do by itself.
  const entries = useRef<HTMLDivElement>(null);
  return (
    <>
      <button type="button" className="bottom-navigation-button" popoverTarget={id}>
        <span className="bottom-navigation-icon">
          <Icon name="navigation:more_vert" />
        </span>
        <span className="bottom-navigation-title">{t('general.label.more')}</span>
      </button>
      <div ref={entries} id={id} className="overflow-menu" popover="auto">
        {features.map((feature) => (
          <BottomNavigationButton
            key={feature.id}
            feature={feature}
            onOpen={() => entries.current?.hidePopover()}
          />
        ))}
      </div>
    </>
  );
}
