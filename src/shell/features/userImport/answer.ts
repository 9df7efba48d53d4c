import type { ImportedTeam, ImportedUser, UserImportResult } from '../../../protocol/userImport.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

const ERROR = 'dialog.userImport.error.';

/** Errors and names as text keys. */
export interface ShownUser {
  status: ImportedUser['status'];
  name?: string;
  email?: string;
  teamName?: string;
  errors: string[];
  errorCode?: string;
}

export interface ShownTeam {
  name?: string;
  teamName?: string;
  errorCode?: string;
  error?: string;
}

/** What the server said, as it is shown: row by row, or one key for the whole file. */
export type ImportAnswer = { users?: ShownUser[]; teams?: ShownTeam[] } | string;

const listOf = <Entry>(value: Entry[] | undefined) => (Array.isArray(value) ? value : undefined);

const keyOf = (word: unknown) => ERROR + String(word).toUpperCase();

function shownUser({ status, value, reason }: ImportedUser): ShownUser {
  const { name, email, teamName } = (status === 'rejected' ? reason?.user : value?.user) ?? {};
  const nested = reason?.error?.errorCode;
  const outer = reason?.errorCode && keyOf(reason.errorCode);
  return {
    status,
    name,
    email,
    teamName,
    errors: Object.values(fieldsOf(reason?.error?.errors)).map((error) => keyOf(fieldsOf(error).message)),
    // The inner reason is the more exact one.
    errorCode: nested ? ERROR + nested : outer,
  };
}

const shownTeam = ({ team, errorCode, error }: ImportedTeam): ShownTeam => ({
  ...(typeof team === 'string' ? { teamName: `dialog.userImport.label.${team}` } : { name: team?.name }),
  errorCode: errorCode && ERROR + errorCode,
  error,
});

/** A page comes from some server in between, and is no word for anything. */
const isPage = (text: string) => text.trimStart().startsWith('<');

export function normalise(answer: unknown): ImportAnswer {
  if (typeof answer === 'string' && answer && !isPage(answer)) return keyOf(answer);
  const { users, teams } = fieldsOf(answer) as UserImportResult;
  if (!listOf(users) && !listOf(teams)) return keyOf('unknown_answer');
  return { users: listOf(users)?.map(shownUser), teams: listOf(teams)?.map(shownTeam) };
}

/** The users that were taken first, each group in its order. */
export const byStatus = (users: ShownUser[]): ShownUser[] =>
  users.toSorted((one, other) => one.status.localeCompare(other.status));

const LARGEST = 10 * 1024 * 1024;

export const ACCEPTED_TYPES = [
  'text/plain',
  'text/x-csv',
  'application/vnd.ms-excel',
  'application/csv',
  'application/x-csv',
  'text/csv',
  'text/comma-separated-values',
  'text/x-comma-separated-values',
  'text/tab-separated-values',
];

/** Why these files aren't sent at all. Some systems know no type for such a file. */
export function refusalOf([file, ...more]: Pick<File, 'type' | 'size'>[]): string | undefined {
  if (more.length > 0) return 'TOO_MANY_FILES';
  if (!file) return undefined;
  if (file.type && !ACCEPTED_TYPES.includes(file.type)) return 'INVALID_FILE_TYPE';
  return file.size > LARGEST ? 'FILE_TOO_LARGE' : undefined;
}
