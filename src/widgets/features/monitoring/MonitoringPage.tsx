import { useEffect, useState } from 'react';

import type { MonitoringConfig } from '../../../protocol/monitoring.ts';
import { useKit } from '../../../ui/kit.ts';
import { Tabs } from '../../../ui/Tabs.tsx';
import { Themed } from '../../app/Themed.tsx';
import { useService, useTexts, useWidgetsState } from '../../app/useWidgets.ts';
import { getDateFilter } from './calendar.ts';
import { CallStatistics } from './calls/CallStatistics.tsx';
import { Dashboard } from './dashboard/Dashboard.tsx';
import { FilterBar } from './filters/FilterBar.tsx';
import { useQuickFilters } from './filters/useQuickFilters.ts';
import { createMonitoringActions, type MonitoringActions } from './monitoringActions.ts';
import { monitoringSlice } from './monitoringSlice.ts';
import { UserStatistics } from './users/UserStatistics.tsx';

import './monitoring.css';

type Tab = 'dashboard' | 'call-statistic' | 'user-statistics';

/** What a tab shows that depends on the period and the teams. */
function loadFor(
  tab: Tab,
  { call_statistic: calls, user_statistics: users }: MonitoringConfig,
  actions: MonitoringActions,
): void {
  if (tab === 'call-statistic') {
    const readers = [calls?.usage_graph, calls?.concurrent_session_graph, calls?.session_details];
    if (readers.some((view) => view?.enabled)) void actions.updateSessionDetails();
    if (calls?.enabled) void actions.updateSessionStatistics();
  }
  if (tab === 'user-statistics') {
    if (users?.inactive_users?.enabled) void actions.updateInactiveUserStatistics();
    if (users?.never_active_users?.enabled) void actions.updateNeverActiveUserStatistics();
    if (users?.recent_user_activity?.enabled) void actions.updateRecentUserStatistics();
    if (users?.live_users?.enabled) void actions.updateLiveUserStatistics();
  }
}

/** What administrators read about calls and users. */
export default function MonitoringPage() {
  const t = useTexts();
  const { notify } = useKit();
  const actions = useService(createMonitoringActions);
  const { config, selectableTeamFilters, filterStartDate, filterEndDate, filterMonthAmount } =
    useWidgetsState(monitoringSlice.of);
  const [tab, setTab] = useState<Tab>('dashboard');

  useEffect(() => {
    const { calculatedStartDate, calculatedEndDate, monthAmount } = getDateFilter(null, null);
    actions.setFilterStartDate({ filterStartDate: calculatedStartDate });
    actions.setFilterEndDate({ filterEndDate: calculatedEndDate });
    actions.setFilterMonthAmount({ filterMonthAmount: monthAmount });
    void actions.updateConfig();
    void actions.updateSelectableTeams();
  }, [actions]);
  const quickFilters = useQuickFilters();

  useEffect(
    () => actions.failures.on('load', () => notify(t('general.label.error'), 'error')),
    [actions, notify, t],
  );

  useEffect(
    () => loadFor(tab, config, actions),
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- a filter that is set anew asks for news, even when it is the same
    [tab, config, actions, selectableTeamFilters, filterStartDate, filterEndDate, filterMonthAmount],
  );

  const tabs: [Tab, string, string, boolean | undefined][] = [
    ['dashboard', t('monitoring.dashboard'), 'dashboard', true],
    ['call-statistic', t('monitoring.call-statistic'), 'bar_chart', config.call_statistic?.enabled],
    ['user-statistics', t('monitoring.user-statistics'), 'people', config.user_statistics?.enabled],
  ];
  const offered = tabs.filter(([, , , isOffered]) => isOffered);
  return (
    <Themed>
      <main className="monitoring">
        <h1 className="visually-hidden">{offered.find(([name]) => name === tab)?.[1]}</h1>
        <Tabs<Tab>
          tabs={offered.map(([name, title, icon]) => [name, title, icon])}
          value={tab}
          onChange={setTab}
          panelId="monitoring-tab"
        />
        {tab !== 'dashboard' && <FilterBar quickFilters={quickFilters} hasEnd={tab !== 'user-statistics'} />}
        <div id="monitoring-tab" role="tabpanel" className="monitoring-panel">
          {tab === 'dashboard' && <Dashboard />}
          {tab === 'call-statistic' && <CallStatistics />}
          {tab === 'user-statistics' && <UserStatistics />}
        </div>
      </main>
    </Themed>
  );
}
