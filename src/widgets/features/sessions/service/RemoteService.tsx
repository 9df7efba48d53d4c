import { Suspense, useEffect, useState } from 'react';

import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { lazyScreen } from '../../../app/screen/lazyScreen.tsx';
import { isOpenToUser } from '../../../app/user/userSlice.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { ReceiveServiceForm } from './ReceiveServiceForm.tsx';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

import './remoteService.css';

const ProvideServiceForm = lazyScreen(() => import('./ProvideServiceForm.tsx'));
// Loads while the form is filled in, since an alert comes only after that.
const SessionAlert = lazyPart(() => import('./SessionAlert.tsx'));

type Tab = 'get_service' | 'provide_service';

/** Two sides of a service session: the customer reads number and password out, the expert enters them. */
export default function RemoteService({ provide, ...address }: ScreenProps & { provide?: boolean }) {
  const { platformService, shellBridge } = useWidgets();
  const t = useTexts();
  const first: Tab = provide ? 'provide_service' : 'get_service';
  const [chosen, setChosen] = useState(first);
  // Its button in the menu leads back from the other tab.
  useEffect(() => shellBridge.on('route', () => setChosen(first)), [shellBridge, first]);
  const mayProvide = useWidgetsState((state) => isOpenToUser(state, 'PROVIDE_SERVICE'));
  const hasTabs = mayProvide && !platformService.isSmartGlasses();
  const tab = hasTabs ? chosen : 'get_service';
  const { provideserviceconnecterror: isRefused } = useWidgetsState(remoteServiceSlice.of);
  // An attempt that failed before this screen opened is old news.
  const [isRead, setRead] = useState(isRefused);
  if (isRead && !isRefused) setRead(false);
  const title = (name: string) => t(`remote.service.title.${name}`);

  return (
    <main className="remote-service">
      <h1>{title('remoteService')}</h1>
      {hasTabs && (
        <Tabs<Tab>
          tabs={[
            ['get_service', title('get_service')],
            ['provide_service', title('provide_service')],
          ]}
          value={tab}
          onChange={setChosen}
          panelId="remote-service-tab"
        />
      )}
      <div id="remote-service-tab" role={hasTabs ? 'tabpanel' : undefined} aria-label={title(tab)}>
        {tab === 'get_service' ? <ReceiveServiceForm /> : <ProvideServiceForm {...address} />}
      </div>
      {/* The answer may come while the other tab is open. */}
      {hasTabs && (
        <Suspense>
          <SessionAlert open={isRefused && !isRead} onClose={() => setRead(true)} />
        </Suspense>
      )}
    </main>
  );
}
