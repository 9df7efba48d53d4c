import { useEffect } from 'react';

import { createKeyFocus } from '../../ui/keyFocus.ts';

/** Lets the keys of glasses move the focus, for as long as it stands in the page. */
export default function GlassesKeys() {
  useEffect(() => {
    const keyFocus = createKeyFocus({ isActive: () => true, followsPage: true });
    keyFocus.start();
    return keyFocus.stop;
  }, []);
  return null;
}
