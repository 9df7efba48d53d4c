import { useState } from 'react';

import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { PersonalData } from './PersonalData.tsx';
import { RegisteredDevices } from './RegisteredDevices.tsx';

import './profile.css';

type Tab = 'data' | 'devices';

/** What a person may see and change about their own account. */
export default function Profile({ close }: DialogProps) {
  const t = useTexts();
  const [tab, setTab] = useState<Tab>('data');
  const [isEditing, setEditing] = useState(false);

  const tabs: [Tab, string][] = [
    ['data', t('views.profile.label.userData')],
    ['devices', t('views.profile.label.registeredDevices')],
  ];
  return (
    // Focusable, so that a press beside the fields doesn't take the keys elsewhere.
    <div className="profile" role="presentation" tabIndex={-1}>
      <DialogBar title={t('feature.title.account_settings')} onClose={() => close()} />
      <Tabs<Tab>
        tabs={tabs}
        value={tab}
        onChange={setTab}
        panelId="profile-panel"
        disabled={isEditing ? ['devices'] : []}
      />
      <div
        id="profile-panel"
        role="tabpanel"
        className="profile-panel"
        aria-label={Object.fromEntries(tabs)[tab]}
      >
        {tab === 'data' ? (
          <PersonalData key={String(isEditing)} isEditing={isEditing} onEdit={setEditing} onClose={close} />
        ) : (
          <RegisteredDevices onClose={close} />
        )}
      </div>
    </div>
  );
}
