import type { Team } from '../../../../protocol/administration.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useRemoval } from '../../../components/records/useRemoval.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createAdminService } from '../adminService.ts';
import { ViewFrame } from '../ViewFrame.tsx';

const TeamEditor = lazyPart(() => import('./TeamEditor.tsx'));

/** All teams, each with a way to change or delete it. */
export default function Teams() {
  const { dialogs } = useShell();
  const adminService = useService(createAdminService);
  const t = useTexts();
  const list = useRecords(adminService.getTeams);
  const remove = useRemoval(list.load);

  const showDeleteTeamDialog = ({ _id, name }: Team) => {
    const question = {
      title: t('admin.team.text.wouldYouLikeToDelete', { team_name: name }),
      text: t('admin.team.text.thisWillDeleteTheTeam', { team_name: name }),
      ok: t('general.button.delete'),
      cancel: t('general.button.cancel'),
    };
    return remove(question, () => adminService.deleteTeam(_id));
  };

  const edit = (mode: 'new' | 'edit', teamId: string | null) =>
    dialogs
      .show(TeamEditor, { mode, teamId }, { fullscreen: true, escapeToClose: false })
      .then(list.load, list.load);

  const add = (
    <button
      type="button"
      className="bar-button is-primary"
      onClick={() => void edit('new', null)}
      vuzix-focus="true"
    >
      <Icon name="content:add_circle_outline" />
      {t('admin.team.button.addTeam')}
    </button>
  );
  return (
    <ViewFrame actions={add}>
      <RecordList list={list} emptyIcon="social:group" emptyText={t('admin.teams.text.noTeams')}>
        {(team) => (
          <li key={team._id} className="record-row">
            <Icon name="social:group" />
            <button
              type="button"
              className="press-area record-row-words"
              onClick={() => void edit('edit', team._id)}
              vuzix-focus="true"
            >
              <span>
                {team.name}
                {team.federated && <span className="is-managed"> (managed)</span>}
              </span>
              <span>
                {t('admin.label.numberOfUsers')} {(team.user?.length ?? 0) + (team.apiUsers?.length ?? 0)}
              </span>
            </button>
            <IconButton
              icon="action:delete"
              label={`${t('general.button.delete')}: ${team.name}`}
              onClick={() => void showDeleteTeamDialog(team)}
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
