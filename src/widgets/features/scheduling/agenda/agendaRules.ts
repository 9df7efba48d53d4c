import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { hasText } from '../../../../shared/rules/searchable.ts';

export interface YearFilter {
  name: string;
  enabled: boolean;
}

const startOf = (call: ScheduledCall) => new Date(call.startDate);
const yearOf = (call: ScheduledCall) => String(startOf(call).getFullYear());

/** A call without a start has no place in an agenda. */
const hasStart = (call: ScheduledCall) => !Number.isNaN(Date.parse(call.startDate));

/** A filter for each year, on unless it was off `before`. */
export function filtersOf(calls: readonly ScheduledCall[], before: readonly YearFilter[] = []): YearFilter[] {
  const years = [...new Set(calls.filter(hasStart).map(yearOf))].toSorted();
  const off = new Set(before.flatMap(({ name, enabled }) => (enabled ? [] : name)));
  const isAllOff = years.every((name) => off.has(name));
  return years.map((name) => ({ name, enabled: isAllOff || !off.has(name) }));
}

/** One year always stays on: the present one, or else the last that was. */
export function toggleYear(filters: YearFilter[], year: string, thisYear: string): YearFilter[] {
  const toggled = filters.map((one) => (one.name === year ? { ...one, enabled: !one.enabled } : one));
  if (toggled.some(({ enabled }) => enabled)) return toggled;
  if (!filters.some(({ name }) => name === thisYear)) return filters;
  return toggled.map(({ name }) => ({ name, enabled: name === thisYear }));
}

export function filter(calls: readonly ScheduledCall[], filters: readonly YearFilter[], searchText: string) {
  const filterByYear = (call: ScheduledCall) =>
    hasStart(call) && filters.some(({ name, enabled }) => enabled && name === yearOf(call));
  const filterBySearchText = ({ title, owner }: ScheduledCall) => hasText([title, owner?.name], searchText);
  return calls.filter(filterByYear).filter(filterBySearchText);
}

export interface AgendaDay {
  date: Date;
  calls: ScheduledCall[];
}

export interface AgendaMonth {
  year: number;
  month: number;
  days: AgendaDay[];
}

/** Groups calls by month and day of the reader's own time, the earliest first. */
export function group(calls: readonly ScheduledCall[]): AgendaMonth[] {
  const months: AgendaMonth[] = [];
  for (const call of calls.toSorted((a, b) => Date.parse(a.startDate) - Date.parse(b.startDate))) {
    const date = startOf(call);
    const [year, month] = [date.getFullYear(), date.getMonth()];
    if (months.at(-1)?.year !== year || months.at(-1)?.month !== month)
      months.push({ year, month, days: [] });
    const { days } = months.at(-1)!;
    if (days.at(-1)?.date.getDate() !== date.getDate()) days.push({ date, calls: [] });
    days.at(-1)!.calls.push(call);
  }
  return months;
}

export const ownInviteID = ({ invitations }: ScheduledCall, userID?: string) =>
  invitations?.find(({ user }) => user && user._id === userID)?.inviteID;

/** What a user can do with a call just now. */
export function choicesOf(call: ScheduledCall, userID: string | undefined, now: number) {
  const isUnlocked = Date.parse(call.unlockDate ?? '') <= now;
  const isRunning = isUnlocked && now < Date.parse(call.targetEndDate ?? '');
  return {
    canJoin: isUnlocked && ownInviteID(call, userID) !== undefined,
    canChange: call.owner?._id === userID && !isRunning,
  };
}
