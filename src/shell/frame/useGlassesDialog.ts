import { useEffect, useState } from 'react';

import { useShell } from '../core/useShell.ts';

const dialogs = ['LANGUAGE_SELECTION', 'CONNECTION_SETTINGS', 'CONTACTS'];

/** On glasses a dialog of the top bar takes the place of the page, so that two keys can reach all of it. */
export function useGlassesDialog() {
  const { broadcasts, dialogs: windows, feature, router } = useShell();
  const [isDialogOpen, setDialogOpen] = useState(false);

  useEffect(() => {
    const close = () => setDialogOpen(false);
    const subscriptions = dialogs.flatMap((id) => [
      broadcasts.on(`${id}:DIALOG:SUCCESS`, close),
      broadcasts.on(`${id}:DIALOG:REJECT`, close),
    ]);
    // An accepted call begins only when its page is drawn.
    subscriptions.push(router.current.watch(close));
    return () => {
      for (const forget of subscriptions) forget();
    };
  }, [broadcasts, router]);

  return {
    isDialogOpen,
    openDialog(id: string) {
      // What has no dialog opens as a page, which must stay.
      if (feature.open(id, undefined, true) && windows.isOpen()) setDialogOpen(true);
    },
  };
}
