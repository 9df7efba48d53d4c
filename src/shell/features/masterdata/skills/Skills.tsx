import type { Skill } from '../../../../protocol/skills.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useRetry } from '../../../../ui/notices/useRetry.ts';
import { Tags } from '../../../../ui/Tags.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useRemoval } from '../../../components/records/useRemoval.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { byName } from '../../admin/byName.ts';
import { ViewFrame } from '../../admin/ViewFrame.tsx';
import { AddButton } from '../AddButton.tsx';
import { createMasterdata } from '../masterdata.ts';
import { teamNames } from './skillDraft.ts';

import '../masterdata.css';

const SkillDialog = lazyPart(() => import('./SkillDialog.tsx'));

/** What people can do, as administrators define it. */
export default function Skills() {
  const { dialogs } = useShell();
  const masterdata = useService(createMasterdata);
  const t = useTexts();
  const list = useRecords(masterdata.getSkills);
  const { load } = list;
  const { records: allTeams, retry } = useRecords(masterdata.getTeams);
  useRetry(allTeams === 'failed' ? retry : undefined);
  const teams = Array.isArray(allTeams) ? allTeams.toSorted(byName) : [];
  const remove = useRemoval(load);

  const edit = (skill?: Skill) => void dialogs.show(SkillDialog, { data: skill, teams }).then(load, load);

  const askAndRemove = ({ _id, name = '' }: Skill) =>
    remove(
      {
        title: `${t('admin.customfield.text.wouldYouLikeToDelete')} ${name}`,
        text: t('admin.customfield.text.thisWillDeleteTheCustomField'),
        ok: t('admin.customfield.button.delete'),
        cancel: t('admin.customfield.button.cancel'),
      },
      () => masterdata.deleteSkill(_id),
    );

  const priorityOf = ({ priority = 0 }: Skill) =>
    Number(priority) > 0 ? (
      <>
        {t('admin.customfield.button.Priority')} <b>{priority}</b>
      </>
    ) : (
      t('admin.customfield.button.noPriority')
    );

  const audienceOf = ({ isGlobal, team }: Skill) =>
    isGlobal
      ? t('admin.customfield.button.forAll')
      : `${t('admin.customfield.button.forUserOfTeam')}: ${teamNames(teams, team)}`;

  return (
    <ViewFrame actions={<AddButton disabled={allTeams === 'loading'} onClick={() => edit()} />}>
      <RecordList
        list={list}
        emptyIcon="action:label"
        emptyText={t('admin.customfield.text.noSkills')}
        narrowRowHeight={88}
      >
        {(skill) => (
          <li key={skill._id} className="record-row">
            <span className="record-row-words has-two-lines">
              <Tags tags={[{ text: skill.name ?? '', color: `#${skill.color}` }]} />
              <span>
                {priorityOf(skill)} · {audienceOf(skill)}
              </span>
            </span>
            <IconButton
              icon="editor:mode_edit"
              label={`${t('admin.user.ariaLabel.editCustomField')}: ${skill.name}`}
              disabled={allTeams === 'loading'}
              onClick={() => edit(skill)}
            />
            <IconButton
              icon="action:delete"
              label={`${t('admin.user.ariaLabel.removeUser')}: ${skill.name}`}
              onClick={() => void askAndRemove(skill)}
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
