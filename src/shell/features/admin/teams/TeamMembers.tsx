import { useState } from 'react';

import type { ListedUser } from '../../../../protocol/administration.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import type { Records } from '../../../components/records/useRecords.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { byName } from '../byName.ts';
import { showUserEditor } from '../users/showUserEditor.ts';
import { isApiUser, isListed, type MemberFilter } from './teamForm.ts';

interface TeamMembersProps {
  users: Records<ListedUser>;
  query: string;
  onSearch(text: string): void;
  members: Set<string>;
  onToggle(user: ListedUser, isMember: boolean): void;
  refresh(): Promise<unknown>;
}

const FILTERS: [MemberFilter, string, string][] = [
  ['all', 'social:group', 'admin.team.showAll'],
  ['members', 'action:check_circle_outline', 'admin.team.showOnlyTeamMembers'],
  ['others', 'content:add_circle_outline', 'admin.team.showNoTeamMembers'],
];

/** Lists everybody who could belong to the team, and everybody who does. */
export function TeamMembers({ users, query, onSearch, members, onToggle, refresh }: TeamMembersProps) {
  const { dialogs } = useShell();
  const t = useTexts();
  const [filter, setFilter] = useState<MemberFilter>('all');

  const records = Array.isArray(users.records)
    ? users.records.filter((user) => user.role !== 'admin' && !isApiUser(user)).toSorted(byName)
    : users.records;

  return (
    <section aria-labelledby="team-members">
      <h3 id="team-members">{t('admin.team.members')}</h3>
      <RecordList
        list={{ ...users, records }}
        emptyIcon="social:group"
        emptyText={t('admin.users.text.noUsers')}
        {...{ query, onSearch }}
        find={(user, text) => isListed(user, text, filter, members.has(user._id))}
        filters={
          <fieldset className="team-filters">
            {FILTERS.map(([name, icon, label]) => (
              <IconButton
                key={name}
                icon={icon}
                label={t(label)}
                aria-pressed={filter === name}
                onClick={() => setFilter(filter === name ? 'all' : name)}
              />
            ))}
          </fieldset>
        }
      >
        {(user) => {
          const isMember = members.has(user._id);
          return (
            <li key={user._id} className={isMember ? 'record-row is-member' : 'record-row'}>
              <Icon name={`assets/icons/${user.role}.svg`} size={40} />
              <span className="record-row-words">
                <span>
                  {user.name}
                  {user.federated && <span className="is-managed"> (managed)</span>}
                </span>
                <span>{user.email}</span>
              </span>
              <IconButton
                icon="action:open_in_new"
                label={`${t('admin.team.openUserProfile')}: ${user.name}`}
                onClick={() => void showUserEditor(dialogs, 'edit', user).then(refresh, () => {})}
              />
              <button
                type="button"
                role="switch"
                className="icon-button team-membership"
                aria-checked={isMember}
                aria-label={t('admin.team.addUserToTeam', { user: user.name })}
                title={t(`admin.team.${isMember ? 'removeUserFromTeam' : 'addUserToTeam'}`, {
                  user: user.name,
                })}
                onClick={() => onToggle(user, !members.has(user._id))}
                vuzix-focus="true"
              >
                <Icon name={isMember ? 'action:check_circle_outline' : 'content:add_circle_outline'} />
                {isMember && <Icon name="content:remove_circle_outline" />}
              </button>
            </li>
          );
        }}
      </RecordList>
    </section>
  );
}
