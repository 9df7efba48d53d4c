import type { ListedUser } from '../../../../protocol/administration.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import type { Records } from '../../../components/records/useRecords.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { byName } from '../byName.ts';

interface ApiUsersProps {
  users: Records<ListedUser> & { records: ListedUser[] };
  query: string;
  onSearch(text: string): void;
  members: Set<string>;
  onToggle(user: ListedUser, isMember: boolean): void;
}

/** The programs that could belong to the team. */
export function ApiUsers({ users, query, onSearch, members, onToggle }: ApiUsersProps) {
  const t = useTexts();
  return (
    <RecordList
      list={{ ...users, records: users.records.toSorted(byName) }}
      emptyIcon="social:person"
      emptyText={t('admin.users.text.noUsers')}
      {...{ query, onSearch }}
    >
      {(user) => {
        const isMember = members.has(user._id);
        return (
          <li key={user._id} className="record-row" title={`${user.name} (${user.email})`}>
            <Icon name="assets/icons/api-user.svg" size={40} />
            <button
              type="button"
              role="switch"
              aria-checked={isMember}
              className="press-area record-row-words"
              onClick={() => onToggle(user, !isMember)}
              vuzix-focus="true"
            >
              <span>{user.name}</span>
              <span>{user.email}</span>
            </button>
            <Icon name={isMember ? 'toggle:check_box' : 'toggle:check_box_outline_blank'} />
          </li>
        );
      }}
    </RecordList>
  );
}
