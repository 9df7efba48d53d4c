import type { CalendarUnit, MonitoringConfig, QuickFilterDefault } from '../../../../protocol/monitoring.ts';
import { dateLocaleOf } from '../../../../shared/texts/texts.ts';
import type { TextTable } from '../../../app/translations.ts';
import { add, endOf, startOf, weekNumber } from '../calendar.ts';
import type { Period } from '../calls/series.ts';

export type QuickFilterOption =
  | { type: 'divider' }
  | { type: 'custom'; label: string }
  | { type: 'past_period'; dateKey: CalendarUnit; amount: number; label: string }
  | { type: 'calendar_period'; dateKey: CalendarUnit; distanceFromToday: number; label: string };

const USUAL: QuickFilterDefault = { period: 'past_period', key: 'days', count: 30 };

const entriesOf = (units: Partial<Record<CalendarUnit, number[]>> | undefined) =>
  Object.entries(units ?? {}) as [CalendarUnit, number[]][];

function calendarLabel(unit: CalendarUnit, date: Date, t: TextTable, language: string): string {
  const year = date.getFullYear();
  switch (unit) {
    case 'weeks':
      return `${t('monitoring.call-statistic.chart.week')} ${weekNumber(date)}`;
    case 'months':
      return date.toLocaleDateString(dateLocaleOf(language), { month: 'short', year: 'numeric' });
    case 'quarters':
      return `${Math.floor(date.getMonth() / 3) + 1}. ${t('monitoring.filter.label.quarter')} ${year}`;
    case 'years':
      return String(year);
    case 'days':
      return date.toLocaleDateString(dateLocaleOf(language));
  }
}

/** The periods to choose from, in the order of the menu. The dates can always be chosen one by one. */
export function createQuickfilterItems(
  { filter }: MonitoringConfig,
  t: TextTable,
  language: string,
): QuickFilterOption[] {
  const { past_period, calendar_period } = filter?.quickfilter ?? {};
  const past = entriesOf(past_period).flatMap(([dateKey, amounts]) =>
    amounts.map((amount) => ({
      type: 'past_period' as const,
      dateKey,
      amount,
      label: dateKey === 'days' ? t('monitoring.filter.label.lastDays', { '{number}': amount }) : 'default',
    })),
  );
  const calendar = entriesOf(calendar_period).map(([dateKey, distances]) =>
    distances.map((distanceFromToday) => ({
      type: 'calendar_period' as const,
      dateKey,
      distanceFromToday,
      label: calendarLabel(dateKey, add(dateKey, new Date(), -distanceFromToday), t, language),
    })),
  );
  const custom = { type: 'custom' as const, label: t('monitoring.filter.label.custom') || 'Custom' };
  return [past, ...calendar, [custom]]
    .filter((group) => group.length > 0)
    .flatMap((group, place) => (place > 0 ? [{ type: 'divider' as const }, ...group] : group));
}

/** The place of the option that the installation begins with; the first when it has none such. */
export function defaultOption(options: QuickFilterOption[], { filter }: MonitoringConfig): number {
  const wanted = filter?.quickfilter?.default ?? USUAL;
  const place = options.findIndex((option) => {
    if (option.type !== wanted.period || option.dateKey !== wanted.key) return false;
    return 'amount' in option
      ? 'count' in wanted && option.amount === wanted.count
      : 'amount' in wanted && option.distanceFromToday === wanted.amount;
  });
  return Math.max(0, place);
}

/** What an option covers, never more than today; the custom one leaves the dates as they are. */
export function periodOf(option: QuickFilterOption, now = new Date()): Period | undefined {
  const today = endOf('days', now);
  if (option.type === 'past_period') {
    return { startDate: startOf('days', add(option.dateKey, now, 1 - option.amount)), endDate: today };
  }
  if (option.type === 'calendar_period') {
    const day = add(option.dateKey, now, -option.distanceFromToday);
    const endDate = endOf(option.dateKey, day);
    return { startDate: startOf(option.dateKey, day), endDate: endDate < now ? endDate : today };
  }
  return undefined;
}
