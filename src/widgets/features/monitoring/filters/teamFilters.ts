import type { TeamNode } from '../../../../protocol/monitoring.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { TeamFilter } from '../monitoringSlice.ts';

/** A new filter, which isn't stored yet. */
export const EMPTY_FILTER: TeamFilter = { id: '', selectedTeams: [] };

export const teamName = ({ payload, name }: TeamNode): string => payload?.name ?? name;

/** A filter without teams is taken away. */
export function applyFilter(filters: readonly TeamFilter[], edited: TeamFilter): TeamFilter[] {
  const isKnown = filters.some(({ id }) => id === edited.id);
  const next = isKnown
    ? filters.map((filter) => (filter.id === edited.id ? edited : filter))
    : [...filters, { ...edited, id: uuid() }];
  return next.filter(({ selectedTeams }) => selectedTeams.length > 0);
}
