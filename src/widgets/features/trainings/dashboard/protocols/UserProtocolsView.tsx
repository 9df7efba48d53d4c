import { useMemo, useState } from 'react';

import type { Trainee } from '../../../../../protocol/training.ts';
import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { SelectList } from '../../../../../ui/inputs/SelectList.tsx';
import { useTexts, useWidgetsState } from '../../../../app/useWidgets.ts';
import { column } from '../../tableColumn.ts';
import { peopleOf } from './protocolRules.ts';
import { buttonColumn, ProtocolTable } from './ProtocolTable.tsx';
import { UserTrainingsDialog } from './UserTrainingsDialog.tsx';
import { useTeamFilter } from './useTeamFilter.ts';

const LIST = 'TRAINING protocols of people';

/** The people who have begun a course, each with the way to their courses. */
export function UserProtocolsView({ icon }: { icon: string }) {
  const t = useTexts();
  const { user: me, teams, trainings } = useWidgetsState(({ user }) => user.me);
  const { team, ...filter } = useTeamFilter('users', `${LIST} filter`);
  const [opened, setOpened] = useState<Trainee>();

  const data = 'training.dashboard.protocols.users.table.data';
  const rows = useMemo(() => {
    const counts = new Map<string, number>();
    for (const { userRef } of trainings ?? []) {
      if (userRef) counts.set(userRef._id, (counts.get(userRef._id) ?? 0) + 1);
    }
    const people = team ? peopleOf([team], []) : peopleOf(teams, trainings ?? []);
    return people
      .filter(({ _id }) => counts.has(_id) && _id !== me?._id)
      .map((person) => {
        return {
          key: person._id,
          data: {
            name: person.name,
            email: person.email,
            assignments: counts.get(person._id),
            actions: (
              <IconButton
                icon={icon}
                label={`${t(`${data}.actions`)}: ${person.name}`}
                onClick={() => setOpened(person)}
              />
            ),
          },
        };
      });
  }, [me, teams, team, trainings, icon, t]);

  return (
    <>
      <SelectList dense {...filter} />
      <ProtocolTable
        label={t('training.dashboard.protocols.users.table.title')}
        list={LIST}
        columns={[
          column('name', t(`${data}.name`), { isTitle: true }),
          column('email', t(`${data}.email`), { icon: 'email', wrap: true }),
          column('assignments', t(`${data}.assignments`), { icon: 'people', wrap: true }),
          buttonColumn(t(`${data}.actions`)),
        ]}
        rows={rows}
        orderBy="name"
        fallback={t('training.dashboard.protocols.users.table.fallback')}
      />
      {opened && <UserTrainingsDialog user={opened} onClose={() => setOpened(undefined)} />}
    </>
  );
}
