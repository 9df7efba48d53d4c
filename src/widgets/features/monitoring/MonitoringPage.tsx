import { useEffect } from 'react';

import { useBookmark } from '../../../ui/hooks/useBookmark.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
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
  const actions = useService(createMonitoringActions);
  const { config, selectableTeamFilters, filterStartDate, filterEndDate, filterMonthAmount } =
    useWidgetsState(monitoringSlice.of);
  const { view, change } = useBookmark<{ tab: Tab }>('ADMIN monitoring page', { tab: 'dashboard' });
  const { tab } = view;

  const quickFilters = useQuickFilters();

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
  const isOld = tab !== 'dashboard' && loads.some((load) => isRunning(states[load]));

  useEffect(() => {
    void actions.updateConfig();
    void actions.updateSelectableTeams();
  }, [actions]);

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
        <div id="monitoring-tab" role="tabpanel" className="monitoring-panel" aria-busy={isOld}>
          {tab === 'dashboard' && <Dashboard />}
          {tab === 'call-statistic' && <CallStatistics />}
          {tab === 'user-statistics' && <UserStatistics />}
        </div>
      </main>
    </Themed>
  );
}
