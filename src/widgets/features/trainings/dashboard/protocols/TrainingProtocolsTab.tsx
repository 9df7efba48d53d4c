import { useId, useState } from 'react';

import { Tabs } from '../../../../../ui/Tabs.tsx';
import { useTexts } from '../../../../app/useWidgets.ts';
import { TrainingProtocolsView } from './TrainingProtocolsView.tsx';
import { UserProtocolsView } from './UserProtocolsView.tsx';

type View = 'trainings' | 'users';

const ICONS = { trainings: 'school', users: 'people' };

/** Lists courses or people, and opens how far each has got. */
export function TrainingProtocolsTab() {
  const t = useTexts();
  const panelId = useId();
  const [view, setView] = useState<View>('trainings');
  return (
    <>
      <Tabs<View>
        tabs={(['trainings', 'users'] as const).map((name) => [
          name,
          t(`training.dashboard.navigation.protocols.${name}.label`),
          ICONS[name],
        ])}
        value={view}
        onChange={setView}
        panelId={panelId}
      />
      <div id={panelId} role="tabpanel" className="training-protocols">
        {view === 'trainings' ? (
          <TrainingProtocolsView icon={ICONS.users} />
        ) : (
          <UserProtocolsView icon={ICONS.trainings} />
        )}
      </div>
    </>
  );
}
