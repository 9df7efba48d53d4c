import type { MonitoringConfig } from '../../../protocol/monitoring.ts';
import type { Load } from './monitoringActions.ts';

export type Tab = 'dashboard' | 'call-statistic' | 'user-statistics';

/** What a tab needs, in this order. */
export function loadsOf(
  tab: Tab,
  { call_statistic: calls, user_statistics: users }: MonitoringConfig,
): Load[] {
  const needs: Record<Tab, [load: Load, isNeeded: boolean | undefined][]> = {
    dashboard: [
      ['updateRecentUserStatistics', users?.recent_user_activity?.enabled],
      ['updateLiveUserStatistics', users?.live_users?.enabled],
      ['updateDashboardSummary', true],
    ],
    'call-statistic': [
      [
        'updateSessionDetails',
        [calls?.usage_graph, calls?.concurrent_session_graph, calls?.session_details].some(
          (view) => view?.enabled,
        ),
      ],
      ['updateSessionStatistics', calls?.enabled],
    ],
    'user-statistics': [
      ['updateInactiveUserStatistics', users?.inactive_users?.enabled],
      ['updateNeverActiveUserStatistics', users?.never_active_users?.enabled],
      ['updateRecentUserStatistics', users?.recent_user_activity?.enabled],
      ['updateLiveUserStatistics', users?.live_users?.enabled],
    ],
  };
  return needs[tab].filter(([, isNeeded]) => isNeeded).map(([load]) => load);
}
