import { useBookmark } from '../../../../../ui/hooks/useBookmark.ts';
import { useTexts, useWidgetsState } from '../../../../app/useWidgets.ts';

/** A choice between everybody and one of the signed-in user's teams, as a `SelectList` takes it, kept under the name `list`. */
export function useTeamFilter(view: 'trainings' | 'users', list = '') {
  const t = useTexts();
  const teams = useWidgetsState(({ user }) => user.me.teams);
  const { view: chosen, change } = useBookmark(list, { team: '' });
  const team = teams.find(({ _id }) => _id === chosen.team);
  const everybody = { id: 'all', text: t(`training.dashboard.protocols.${view}.filter.all`) };
  return {
    icon: 'groups',
    items: [everybody, ...teams.map(({ _id, name }) => ({ id: _id, text: name }))],
    selectedItem: team ? { id: team._id, text: team.name } : everybody,
    onSelect: ({ id }: { id: string }) => change({ team: id }),
    /** None when everybody is shown. */
    team,
  };
}
