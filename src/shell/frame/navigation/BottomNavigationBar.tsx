import { useLayoutEffect, useRef, useState } from 'react';

import { accessible, useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { BottomNavigationButton } from './BottomNavigationButton.tsx';
import { bottomBarList, slotsIn } from './navigation.ts';
import { OverflowMenu } from './OverflowMenu.tsx';

import './bottomNavigation.css';

/** The ways that one takes most. What doesn't fit stands in a menu at its end. */
export function BottomNavigationBar() {
  const { auth, router, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();
  const bar = useRef<HTMLElement>(null);
  const [slots, setSlots] = useState(0);

  useLayoutEffect(() => {
    const measure = () => setSlots(slotsIn(Math.min(bar.current?.clientWidth ?? 0, innerWidth)));
    measure();
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, []);

  const ids = bottomBarList(storage.app.features.navbar.bottom);
  const now = accessible(feature, ids).map(({ id }) => id);
  const [open, setOpen] = useState(now);
  // Whoever has signed in leaves the form in a moment: until then no button moves under a finger.
  const isEntering = auth.isLoggedIn() && router.current.get()?.name === 'login';
  if (!isEntering && String(now) !== String(open)) setOpen(now);
  const entriesOf = (part: string[]) =>
    accessible(
      feature,
      part.filter((id) => open.includes(id)),
    );
  const hidden = entriesOf(ids.slice(slots));
  return (
    <nav ref={bar} className="bottom-navigation-bar" aria-label={t('views.shell.label.navigation')}>
      {entriesOf(ids.slice(0, slots)).map((entry) => (
        <BottomNavigationButton key={entry.id} feature={entry} />
      ))}
      {slots > 0 && hidden.length > 0 && <OverflowMenu features={hidden} />}
    </nav>
  );
}
