import { useCallback, useEffect, useState } from 'react';

import type { ListedUser, Team } from '../../../../protocol/administration.ts';
import { statusOf } from '../../../../shared/requests/RequestError.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import { refusalsOf } from '../../../components/records/faults.ts';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import { findOne } from '../../../components/records/useDraft.ts';
import { useForm } from '../../../components/records/useForm.ts';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useSaveOnce } from '../../../components/records/useSaveOnce.ts';
import type { Feature } from '../../../core/catalogue/feature.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createAdminService } from '../adminService.ts';
import { fieldIcon } from '../fieldIcon.tsx';
import { AdminFeatures } from './AdminFeatures.tsx';
import { ApiUsers } from './ApiUsers.tsx';
import { bodyOf, draftOf, isApiUser, memberIds } from './teamForm.ts';
import { TeamMembers } from './TeamMembers.tsx';

import './teamEditor.css';

interface TeamLocals {
  mode: 'new' | 'edit';
  teamId: string | null;
}

/** Makes a team, or changes one: its name, its members and what they may do. */
export default function TeamEditor(props: DialogProps<TeamLocals>) {
  const { locals, cancel } = props;
  const { mode, teamId } = locals;
  const { logger, toast } = useShell();
  const adminService = useService(createAdminService);
  const t = useTexts();
  const [team, setTeam] = useState<Partial<Team>>();

  const load = useCallback(async (): Promise<Partial<Team>> => {
    if (mode === 'new') return { user: [] };
    if (!teamId) throw new Error('No team provided.');
    return adminService.getTeam(teamId);
  }, [adminService, mode, teamId]);

  useEffect(() => {
    let isOpen = true;
    const fail = (error: unknown) => {
      if (!isOpen) return;
      logger.error(error);
      const isDeleted = statusOf(error) === 404;
      toast.show({
        text: isDeleted ? 'general.label.deletedMeanwhile' : 'general.label.error',
        type: 'error',
      });
      cancel(error);
    };
    load().then((answer) => isOpen && setTeam(answer), fail);
    return () => {
      isOpen = false;
    };
  }, [load, cancel, logger, toast]);

  if (team) return <TeamForm {...props} team={team} reload={() => load().then(setTeam)} />;
  return (
    <DialogFrame
      title={t(`admin.addTeam.heading.${mode === 'new' ? 'addTeam' : 'editTeam'}`)}
      icon="social:group"
      onClose={cancel}
    >
      <ListNotice text={t('general.label.loading')} />
    </DialogFrame>
  );
}

type Page = 'information' | 'features' | 'apiUser';

interface TeamFormProps extends DialogProps<TeamLocals> {
  team: Partial<Team>;
  reload(): Promise<void>;
}

function TeamForm({ locals, close, cancel, team, reload }: TeamFormProps) {
  const { feature, logger, toast } = useShell();
  const adminService = useService(createAdminService);
  const t = useTexts();
  const [page, setPage] = useState<Page>('information');
  const [query, setQuery] = useState('');
  const users = useRecords(adminService.getUsers);
  const fetchFeatures = useCallback(
    async (): Promise<Feature[]> => Object.values(await feature.fetchOptional(locals.teamId ?? '')),
    [feature, locals.teamId],
  );
  const features = useRecords(fetchFeatures);
  const form = useForm(draftOf(team), {
    find: findOne(adminService.getTeam, team._id, draftOf),
    check: ({ name }) => (name === '' ? { name: t('admin.team.error.nameRequired') } : {}),
    textOf: (message) =>
      message === 'TEAM_NAME_IN_USE' ? t('admin.team.error.TEAM_NAME_IN_USE') : undefined,
  });
  const { draft, change, isSaving } = form;

  const people = Array.isArray(users.records) ? users.records : [];
  const offered = Array.isArray(features.records) ? features.records : undefined;
  const apiUsers = people.filter(isApiUser);
  const members = memberIds(team, draft);
  const isLoading = users.records === 'loading' || features.records === 'loading';

  const saveOnce = useSaveOnce(team._id ? undefined : adminService.getTeams, ({ name }) => name);

  const save = async () => {
    // What can be wrong stands on the first page.
    if (draft.name === '') setPage('information');
    const isSaved = await form.save(async (draft) => {
      try {
        await saveOnce(draft.name, async (id = team._id) => {
          if (!id) return adminService.createTeam(bodyOf(team, draft, people, offered));
          // The team is read again: a profile that was saved from here, or somebody else, may have changed members or
          // features.
          const [current, features] = await Promise.all([
            adminService.getTeam(id),
            fetchFeatures().catch(() => offered),
          ]);
          return adminService.updateTeam(bodyOf(current, draft, people, features) as Team);
        });
      } catch (error) {
        if (refusalsOf(error).length > 0) setPage('information');
        throw error;
      }
    });
    if (isSaved) close();
  };

  const toggleMember = ({ _id, name }: ListedUser, isMember: boolean) => {
    if (form.isLocked) return;
    change({ members: { ...draft.members, [_id]: isMember } });
    toast.show({
      text: t(`admin.team.${isMember ? 'addedUserToTeam' : 'removedUserFromTeam'}`, { user: name }),
    });
  };

  /** Loads users and team again after a member's profile was saved, which may have changed the team, too. */
  const refresh = () => Promise.all([users.load(), reload().catch(logger.error)]);

  const tabs: [Page, string][] = [
    ['information', t('admin.addTeam.button.information')],
    ['features', t('admin.addTeam.button.features')],
  ];
  if (apiUsers.length > 0) tabs.push(['apiUser', t('admin.addTeam.button.apiUser')]);
  const title = t(`admin.addTeam.heading.${locals.mode === 'new' ? 'addTeam' : 'editTeam'}`);
  return (
    <DialogFrame
      title={draft.name ? `${title}: ${draft.name}` : title}
      icon="social:group"
      onClose={cancel}
      actions={<SaveActions isSaving={isSaving} canSave={!isLoading} onSave={save} onCancel={cancel} />}
    >
      <div className="team-editor">
        <Tabs<Page> tabs={tabs} value={page} onChange={setPage} panelId="team-page" />
        <div id="team-page" role="tabpanel" aria-label={Object.fromEntries(tabs)[page]}>
          {page === 'information' && (
            <form
              ref={form.form}
              className="team-fields"
              noValidate
              onSubmit={(event) => {
                event.preventDefault();
                if (!isLoading) void save();
              }}
            >
              <StyledTextField
                label={t('admin.addTeam.label.name')}
                required
                autoFocus={locals.mode === 'new'}
                {...fieldIcon('social:group')}
                {...form.field('name')}
              />
              <label>
                <Checkbox
                  label={t('admin.addTeam.label.allowHololens')}
                  checked={draft.allowHololens}
                  onChange={({ target }) => change({ allowHololens: target.checked })}
                />
                {t('admin.addTeam.label.allowHololens')}
              </label>
            </form>
          )}
          {page === 'information' && (
            <TeamMembers
              users={users}
              {...{ query, members, refresh }}
              onSearch={setQuery}
              onToggle={toggleMember}
            />
          )}
          {page === 'features' && (
            <AdminFeatures
              features={features}
              switched={draft.features}
              onSwitch={(id, isEnabled) => change({ features: { ...draft.features, [id]: isEnabled } })}
            />
          )}
          {page === 'apiUser' && (
            <ApiUsers
              users={{ ...users, records: apiUsers }}
              {...{ query, members }}
              onSearch={setQuery}
              onToggle={toggleMember}
            />
          )}
        </div>
      </div>
    </DialogFrame>
  );
}
