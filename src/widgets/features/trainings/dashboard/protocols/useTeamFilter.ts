import { useState } from 'react';

import { useTexts, useWidgetsState } from '../../../../app/useWidgets.ts';

/** A choice between everybody and one of the signed-in user's teams, as a `SelectList` takes it. */
export function useTeamFilter(view: 'trainings' | 'users') {
  const t = useTexts();
  const teams = useWidgetsState(({ user }) => user.me.teams);
  const [teamId, setTeamId] = useState<string>();
  const team = teams.find(({ _id }) => _id === teamId);
  const everybody = { id: 'all', text: t(`training.dashboard.protocols.${view}.filter.all`) };
  return {
    icon: 'groups',
    items: [everybody, ...teams.map(({ _id, name }) => ({ id: _id, text: name }))],
    selectedItem: team ? { id: team._id, text: team.name } : everybody,
    onSelect: ({ id }: { id: string }) => setTeamId(id),
    /** None when everybody is shown. */
    team,
  };
}
