import { useEffect, useState } from 'react';

import { useValue } from '../../ui/useValue.ts';
import RcWrapper from '../core/bridge/RcWrapper.tsx';
import type { Transition } from '../core/services.ts';
import { useShell } from '../core/useShell.ts';
import { answerWidgets, cancelJoin, widgetsPages } from './widgetsPages.ts';

/** The page of every feature whose screen is the widgets app's. */
export default function WidgetsPage() {
  const page = useValue(useShell().router.current);
  // Another call or another feature is another visit.
  return page && <Visit key={`${page.name} ${page.params.joinID}`} page={page} />;
}

function Visit({ page: { name, params } }: { page: Transition }) {
  const shell = useShell();
  const [record] = useState(() => widgetsPages[name]);
  const [joinID] = useState(params.joinID);
  const wanted = record?.route(params) ?? '/';
  const [asked, setAsked] = useState<string>();

  useEffect(() => {
    if (!record) return;
    let hasJoined = false;
    const forget = shell.rcMessenger.onReady(() => {
      const { auth, rcMessenger, feature, storage } = shell;
      rcMessenger.send('token', { token: auth.getToken(), serviceToken: auth.getServiceToken() });
      rcMessenger.on('route', (route: string) => setAsked(route));
      rcMessenger.on('redirect-to-dashboard', () => feature.open(storage.features.state.default.all));
      answerWidgets(shell, record, () => {
        hasJoined = true;
      });
    });
    return () => {
      forget();
      if (record.cancelsJoin && !hasJoined) cancelJoin(shell, joinID);
    };
  }, [shell, record, joinID]);

  return <RcWrapper path={asked ?? wanted} />;
}
