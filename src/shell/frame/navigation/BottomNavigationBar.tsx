import { useState } from 'react';

import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { accessible, useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { BottomNavigationButton } from './BottomNavigationButton.tsx';
import { bottomBarList, slotsIn } from './navigation.ts';
import { OverflowMenu } from './OverflowMenu.tsx';

import './bottomNavigation.css';

/** The ways that one takes most. What doesn't fit stands in a menu at its end. */
export function BottomNavigationBar() {
  const { router, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();
  // The bar is hardly narrower than the window, and measuring it would keep the first page waiting.
  const slots = slotsIn(useWindowSize().width);
  const ids = bottomBarList(storage.app.features.navbar.bottom);
  const hidden = accessible(feature, ids.slice(slots));
  const page = router.current.get();
  const [pressed, setPressed] = useState({ id: '', page });
  async function mark(id: string) {
    setPressed({ id, page });
    await router.settled();
    setPressed({ id: '', page });
  }
  return (
    <nav className="bottom-navigation-bar" aria-label={t('views.shell.label.navigation')}>
      {accessible(feature, ids.slice(0, slots)).map((entry) => (
        <BottomNavigationButton
          key={entry.id}
          feature={entry}
          isBusy={entry.id === pressed.id && page === pressed.page}
          onOpen={() => void mark(entry.id)}
        />
      ))}
      {slots > 0 && hidden.length > 0 && <OverflowMenu features={hidden} />}
    </nav>
  );
}
