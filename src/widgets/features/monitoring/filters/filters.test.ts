import { describe, expect, it } from 'vitest';

import type { MonitoringConfig, TeamNode } from '../../../../protocol/monitoring.ts';
import type { TextTable } from '../../../app/translations.ts';
import { writeLocalDate } from '../calendar.ts';
import { createQuickfilterItems, defaultOption, periodOf } from './quickFilters.ts';
import { applyFilter } from './teamFilters.ts';
import { markTree, prepareTeamsData, searchTree, toggleNode } from './teamTree.ts';

process.env.TZ = 'Europe/Berlin';

const t: TextTable = (key, places) => [key, ...Object.values(places ?? {})].join(' ');
const team = (name: string, ...children: TeamNode[]): TeamNode => ({ id: name, name, children });
const find = (nodes: ReturnType<typeof prepareTeamsData>, name: string): (typeof nodes)[number] =>
  nodes
    .flatMap((node) =>
      node.name === name ? [node] : node.children.length ? [find(node.children, name)] : [],
    )
    .find(Boolean)!;

describe('the team tree', () => {
  const nodes = prepareTeamsData([team('Company', team('A', team('A1'), team('A2')), team('B'))]);
  const press = (selection: TeamNode[], name: string, shown = nodes) =>
    toggleNode(selection, find([...shown], name), nodes);
  const names = (selection: TeamNode[]) => selection.map(({ id }) => id).join(' ');

  it('a press on a parent takes out what is below it, then selects all of it', () => {
    const two = press(press([], 'A1'), 'A2');
    const marks = markTree(nodes, new Set(['A1', 'A2']));
    expect([names(two), marks.get('A'), marks.get('Company')]).toEqual(['A1 A2', 'all', 'some']);
    const none = press(two, 'Company');
    expect(names(none)).toBe('');
    expect(names(press(none, 'Company'))).toBe('A1 A2 A B');
  });

  it('no team stays selected above one that was taken out', () => {
    expect(names(press(press([], 'Company'), 'A1'))).toBe('A2 B');
  });

  it('during a search a parent selects only what is shown', () => {
    const shown = [...searchTree(nodes, 'a1')];
    expect(names(press([], 'Company', shown))).toBe('A1 A');
  });
});

it('a filter without teams is dropped, a known one replaced', () => {
  const [first] = applyFilter([], { id: '', selectedTeams: [team('A')] });
  const changed = { ...first!, selectedTeams: [team('B')] };
  expect(applyFilter([first!], changed)).toEqual([changed]);
  expect(applyFilter([first!], { ...first!, selectedTeams: [] })).toEqual([]);
  expect(applyFilter([first!], { id: '', selectedTeams: [] })).toEqual([first]);
});

describe('the quick filters', () => {
  const config: MonitoringConfig = {
    filter: { quickfilter: { past_period: { days: [7, 30] }, calendar_period: { months: [0, 1] } } },
  };

  it('end with the free choice, which is there without any configuration', () => {
    const options = createQuickfilterItems(config, t, 'en');
    expect(options.map(({ type }) => type)).toEqual([
      'past_period',
      'past_period',
      'divider',
      'calendar_period',
      'calendar_period',
      'divider',
      'custom',
    ]);
    expect(defaultOption(options, config)).toBe(1);
    expect(createQuickfilterItems({}, t, 'en')).toMatchObject([{ type: 'custom' }]);
  });

  it.each([
    ['past_period', 'days', 1, '2024-03-31T00:00:00+01:00', '2024-03-31T23:59:59+02:00'],
    ['past_period', 'days', 7, '2024-03-25T00:00:00+01:00', '2024-03-31T23:59:59+02:00'],
    ['calendar_period', 'weeks', 0, '2024-03-25T00:00:00+01:00', '2024-03-31T23:59:59+02:00'],
    ['calendar_period', 'months', 1, '2024-02-01T00:00:00+01:00', '2024-02-29T23:59:59+01:00'],
    ['calendar_period', 'quarters', 1, '2023-10-01T00:00:00+02:00', '2023-12-31T23:59:59+01:00'],
    ['calendar_period', 'years', 0, '2024-01-01T00:00:00+01:00', '2024-03-31T23:59:59+02:00'],
  ] as const)('%s, %s, %d', (type, dateKey, count, start, end) => {
    const option = { type, dateKey, amount: count, distanceFromToday: count, label: '' } as const;
    // The day on which the clocks go forward.
    const period = periodOf(option as never, new Date('2024-03-31T12:00:00+02:00'))!;
    expect([period.startDate, period.endDate].map(writeLocalDate)).toEqual([start, end]);
  });
});
