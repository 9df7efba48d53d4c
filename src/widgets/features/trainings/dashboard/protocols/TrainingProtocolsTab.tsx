import { useId } from 'react';

import { useBookmark } from '../../../../../ui/hooks/useBookmark.ts';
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
  const { view: left, change } = useBookmark<{ view: View }>('TRAINING protocols', { view: 'trainings' });
  const { view } = left;
  return (
    <>
      <Tabs<View>
        tabs={(['trainings', 'users'] as const).map((name) => [
          name,
          t(`training.dashboard.navigation.protocols.${name}.label`),
          ICONS[name],
        ])}
        value={view}
        onChange={(next) => change({ view: next })}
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
