import { useEffect } from 'react';

import { useBookmark } from '../../../ui/hooks/useBookmark.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useKit } from '../../../ui/kit.ts';
import { Tabs } from '../../../ui/Tabs.tsx';
import { Themed } from '../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgetsState } from '../../app/useWidgets.ts';
import { CallStatistics } from './calls/CallStatistics.tsx';
import { Dashboard } from './dashboard/Dashboard.tsx';
import { FilterBar } from './filters/FilterBar.tsx';
import { useQuickFilters } from './filters/useQuickFilters.ts';
import { LoadNotice } from './LoadNotice.tsx';
import { loadsOf, type Tab } from './loadsOf.ts';
import { createMonitoringActions, isRunning } from './monitoringActions.ts';
import { monitoringSlice } from './monitoringSlice.ts';
import { UserStatistics } from './users/UserStatistics.tsx';

import './monitoring.css';

/** What administrators read about calls and users. */
export default function MonitoringPage() {
  const t = useTexts();
  const { notify } = useKit();
  const actions = useService(createMonitoringActions);
  const { config, selectableTeamFilters, filterStartDate, filterEndDate, filterMonthAmount } =
    useWidgetsState(monitoringSlice.of);
  const { view, change } = useBookmark<{ tab: Tab }>('ADMIN monitoring page', { tab: 'dashboard' });
  const { tab } = view;

  const quickFilters = useQuickFilters();

  useEffect(
    () => actions.failures.on('load', () => notify(t('general.label.error'), 'error')),
    [actions, notify, t],
  );

  useEffect(
    () => {
      // The dashboard asks by itself, again and again.
      if (tab !== 'dashboard') for (const load of loadsOf(tab, config)) void actions[load]();
    },
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- a filter that is set anew asks for news, even when it is the same
    [tab, config, actions, selectableTeamFilters, filterStartDate, filterEndDate, filterMonthAmount],
  );

  const loads = loadsOf(tab, config);
  const states = useValue(actions.loads);
  const isRefused = loads.length > 0 && loads.every((load) => states[load] === 'refused');
  const isOld = tab !== 'dashboard' && loads.some((load) => isRunning(states[load]));

  // The request is repeated when the person may see the figures again, since it was refused, too.
  useEffect(() => {
    if (isRefused) return;
    void actions.updateConfig();
    void actions.updateSelectableTeams();
  }, [actions, isRefused]);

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
          onChange={(next) => {
            // "Last 30 days" ends today, also where the page was left open over night.
            quickFilters.renew();
            change({ tab: next });
          }}
          panelId="monitoring-tab"
        />
        {tab !== 'dashboard' && <FilterBar quickFilters={quickFilters} hasEnd={tab !== 'user-statistics'} />}
        <LoadNotice loads={['updateConfig', ...loads]} />
        {/* Where nothing may be seen, a zero would pass for a figure. The dashboard asks on: rights may come back. */}
        <div
          id="monitoring-tab"
          role="tabpanel"
          className="monitoring-panel"
          hidden={isRefused}
          aria-busy={isOld}
        >
          {tab === 'dashboard' && <Dashboard />}
          {tab === 'call-statistic' && <CallStatistics />}
          {tab === 'user-statistics' && <UserStatistics />}
        </div>
      </main>
    </Themed>
  );
}
