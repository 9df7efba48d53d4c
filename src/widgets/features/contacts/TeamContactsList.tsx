import { useEffect, useState } from 'react';

import { MultiSelectList } from '../../../ui/inputs/MultiSelectList.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../app/useWidgets.ts';
import { teamGroups, type TeamUser } from './teamGroups.ts';

interface TeamContactsListProps {
  /** Ids of the chosen users. */
  selected: readonly string[];
  /** Shown as chosen, and not to be changed here: they were chosen by others. */
  disabledUsers?: readonly TeamUser[];
  /** Also in none of the teams, and to be changed like their members. */
  unknownUsers?: readonly TeamUser[];
  onChange(user: TeamUser): void;
  header?: string;
  height?: number;
  disabled?: boolean;
}

const nobody: readonly TeamUser[] = [];

/** The members of the user's teams, to share something with. */
export function TeamContactsList(props: TeamContactsListProps) {
  const { selected, disabledUsers = nobody, unknownUsers = nobody, onChange, ...frame } = props;
  const t = useTexts();
  const teams = useWidgetsState(({ user }) => user.me.teams);
  const { userActions, widgetsStore } = useWidgets();
  useEffect(() => void widgetsStore.dispatch(userActions.renewTeams()), [userActions, widgetsStore]);
  const [groupId, setGroupId] = useState('all');
  if (teams.length === 0) return <Loader size="small" />;

  const groups = teamGroups(teams, [...disabledUsers, ...unknownUsers], t);
  const group = groups.find(({ id }) => id === groupId) ?? groups[0]!;
  const fixed = new Set(disabledUsers.map(({ _id }) => _id));
  return (
    <MultiSelectList
      content={group.users.map((user) => ({
        id: user._id,
        // Not every directory gives everybody a name.
        title: user.name || user.email,
        subtitle: user.name && user.email,
        content: user,
        disabled: fixed.has(user._id),
      }))}
      selected={[...new Set([...selected, ...fixed])]}
      onChange={onChange}
      renderFilter
      filterOptions={groups}
      selectedFilter={group}
      onFilterChange={setGroupId}
      {...frame}
    />
  );
}
