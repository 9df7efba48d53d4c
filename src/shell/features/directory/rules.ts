import type { DirectoryStatus } from '../../../protocol/directory.ts';
import { writeMoment } from '../../../shared/dates.ts';

const UNKNOWN = 'UNKNOWN';

const SETTINGS = [
  'enabled',
  'useSSL',
  'userPWchange',
  'overwriteFederatedUser',
  'createDuplicatedMailUser',
  'skillTeams',
  'daysToRemoveInactiveUser_NotFound',
  'daysToRemoveInactiveUser_Other',
] as const;

export type Settings = Record<(typeof SETTINGS)[number], string> & {
  /** Nothing when there is none. */
  skillList?: string;
};

interface ShownStatus {
  state: string;
  lastRequest: string;
  nextRequest: string;
  userCount: number;
  teamCount: number;
  inactiveUser: string[];
  duplicateMails: string[];
  log: string;
  settings: Settings;
}

const settingsOf = (valueOf: (name: (typeof SETTINGS)[number]) => unknown) =>
  Object.fromEntries(SETTINGS.map((name) => [name, String(valueOf(name))])) as Omit<Settings, 'skillList'>;

/** The state that is shown until the server has answered. */
export const UNKNOWN_STATE: ShownStatus = {
  state: UNKNOWN,
  lastRequest: UNKNOWN,
  nextRequest: UNKNOWN,
  userCount: 0,
  teamCount: 0,
  inactiveUser: [],
  duplicateMails: [],
  log: '',
  settings: { ...settingsOf(() => UNKNOWN), skillList: UNKNOWN },
};

export const asShown = (status: DirectoryStatus): ShownStatus => ({
  state: status.state,
  lastRequest: status.lastLDAPRequest ?? UNKNOWN,
  nextRequest: status.nextLDAPRequest ?? UNKNOWN,
  userCount: status.requestedUser ?? 0,
  teamCount: status.requestedTeamNames ?? 0,
  inactiveUser: status.federatedInactiveUser ?? [],
  duplicateMails: status.duplicateMails ?? [],
  log: status.lastDBChangesLog ?? '',
  settings: { ...settingsOf((name) => status[name]), skillList: status.skillList?.join(', ') || undefined },
});

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** "Mar 7, 2024 9:05:00" in local time, or as the language has it; what is no time stands as it came. */
export function timeText(value: string, language: string): string {
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return value;
  if (language !== 'en') return writeMoment(date, language, { second: '2-digit' });
  const day = `${MONTHS[date.getMonth()]} ${date.getDate()}, ${date.getFullYear()}`;
  return `${day} ${date.getHours()}:${twoDigits(date.getMinutes())}:${twoDigits(date.getSeconds())}`;
}
