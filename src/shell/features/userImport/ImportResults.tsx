import { memo, useDeferredValue, useState, type ReactNode } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { SearchBar } from '../../../ui/inputs/SearchBar.tsx';
import { findRecords } from '../../components/records/search.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { byStatus, type ImportAnswer, type ShownTeam, type ShownUser } from './answer.ts';

interface ImportResultsProps {
  results: ImportAnswer;
  returnedWithErrors: boolean;
}

const isRejected = (entry: ShownUser | ShownTeam) =>
  'status' in entry ? entry.status === 'rejected' : Boolean(entry.errorCode || entry.error);

/** How every user and every team of an import fared. */
export function ImportResults({ results, returnedWithErrors }: ImportResultsProps) {
  const t = useTexts();
  const [importUsersQuery, setQuery] = useState('');
  const wanted = useDeferredValue(importUsersQuery);
  const [filter, setFilter] = useState<'rejectedOnly' | null>(null);
  const toggleFilter = () => setFilter(filter ? null : 'rejectedOnly');
  return (
    <div className="import-results">
      {returnedWithErrors ? (
        <p className="import-failed" role="alert">
          <Icon name="alert:error" />
          {t('dialog.userImport.label.importReturnedErrors')}
        </p>
      ) : (
        <SearchBar value={importUsersQuery} onChange={setQuery}>
          <IconButton
            icon="alert:error"
            label={t('dialog.userImport.label.rejectedOnly')}
            aria-pressed={filter !== null}
            onClick={toggleFilter}
          />
        </SearchBar>
      )}
      {typeof results === 'string' ? (
        <p>{t(results)}</p>
      ) : (
        <Lists results={results} wanted={wanted} filter={filter} />
      )}
    </div>
  );
}

interface ListsProps {
  results: Exclude<ImportAnswer, string>;
  wanted: string;
  filter: 'rejectedOnly' | null;
}

/** Thousands of lines, which a key in the search field need not wait for. */
const Lists = memo(function Lists({ results: { users, teams }, wanted, filter }: ListsProps) {
  const t = useTexts();
  const shown = <Entry extends ShownUser | ShownTeam>(entries: Entry[]) =>
    findRecords(entries, wanted).filter((entry) => !filter || isRejected(entry));
  return (
    <>
      {users && (
        <section>
          <h3>{t('dialog.userImport.label.userResults')}</h3>
          <ul>
            {shown(byStatus(users)).map((user, place) => (
              // oxlint-disable-next-line react/no-array-index-key -- two rows may be alike
              <User key={place} user={user} />
            ))}
          </ul>
        </section>
      )}
      {teams?.[0] && (
        <section>
          <h3>{t('dialog.userImport.label.teamResults')}</h3>
          <ul>
            {shown(teams).map((team, place) => (
              // oxlint-disable-next-line react/no-array-index-key -- two rows may be alike
              <Team key={place} team={team} />
            ))}
          </ul>
        </section>
      )}
    </>
  );
});

interface ResultProps {
  isWrong: boolean;
  title: string;
  reasons?: ReactNode[];
}

const Result = ({ isWrong, title, reasons = [] }: ResultProps) => (
  <li className={isWrong ? 'is-wrong' : undefined}>
    <Icon name={isWrong ? 'alert:error' : 'action:check_circle'} />
    <span>
      {title}
      {reasons.filter(Boolean).map((reason, place) => (
        // oxlint-disable-next-line react/no-array-index-key -- two may be alike
        <small key={place}>{reason}</small>
      ))}
    </span>
  </li>
);

function User({ user }: { user: ShownUser }) {
  const t = useTexts();
  const { name, email, teamName, errors, errorCode } = user;
  if (!isRejected(user)) {
    const title = t('dialog.userImport.label.userHasBeenCreatedSccessfully', { user: name, email });
    return <Result isWrong={false} title={title} />;
  }
  return (
    <Result
      isWrong
      title={`${name || 'UNKOWN USER'} (${email || 'UNKOWN E-MAIL'})`}
      reasons={[...errors.map((error) => t(error)), errorCode && t(errorCode, { team: teamName })]}
    />
  );
}

function Team({ team }: { team: ShownTeam }) {
  const t = useTexts();
  const { name, teamName, errorCode, error } = team;
  if (!isRejected(team)) {
    const title = t('dialog.userImport.label.teamHasBeenUpdatedSuccessfully', { team: name });
    return <Result isWrong={false} title={title} />;
  }
  return (
    <Result
      isWrong
      title={name ?? (teamName ? t(teamName) : '')}
      reasons={[errorCode && t(errorCode), error]}
    />
  );
}
