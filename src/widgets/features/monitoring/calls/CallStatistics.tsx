import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createMonitoringActions, isRunning } from '../monitoringActions.ts';
import { monitoringSlice } from '../monitoringSlice.ts';
import { CallChart } from './CallChart.tsx';
import { CallOverview } from './CallOverview.tsx';
import { SessionDetails } from './SessionDetails.tsx';

type View = 'overview' | 'usage' | 'concurrent-calls' | 'details';

/** What there is to know of the period's sessions. */
export function CallStatistics() {
  const t = useTexts();
  const { config, sessions } = useWidgetsState(monitoringSlice.of);
  const { loads, updateSessionDetails, updateSessionStatistics } = useService(createMonitoringActions);
  const {
    view: { view },
    change,
  } = useBookmark<{ view: View }>('ADMIN monitoring calls', { view: 'overview' });
  const { overview, usage_graph, concurrent_session_graph, session_details } = config.call_statistic ?? {};
  const tabs: [View, string, boolean | undefined][] = [
    ['overview', t('monitoring.call-statistic.overview'), overview?.enabled],
    ['usage', t('monitoring.call-statistic.usage'), usage_graph?.enabled],
    [
      'concurrent-calls',
      t('monitoring.call-statistic.concurrent-sessions'),
      concurrent_session_graph?.enabled,
    ],
    ['details', t('monitoring.call-statistic.session-details'), session_details?.enabled],
  ];

  const { data, params } = sessions;
  const isOnItsWay = isRunning(useValue(loads).updateSessionDetails) && !data;
  const period = params && { startDate: new Date(params.startDate), endDate: new Date(params.endDate) };
  return (
    <>
      <Tabs<View>
        tabs={tabs.filter(([, , isOffered]) => isOffered).map(([name, title]) => [name, title])}
        value={view}
        onChange={(next) => {
          change({ view: next });
          if (next === 'overview') void updateSessionStatistics();
          if (next === 'details') void updateSessionDetails();
        }}
        panelId="monitoring-calls"
      />
      <div id="monitoring-calls" role="tabpanel" className="monitoring-panel">
        {view === 'overview' && <CallOverview />}
        {view !== 'overview' && isOnItsWay && <Loader size="small" />}
        {view === 'usage' && data && period && <CallChart kind="usage" sessions={data} {...period} />}
        {view === 'concurrent-calls' && data && period && (
          <CallChart kind="concurrent" sessions={data} {...period} />
        )}
        {view === 'details' && session_details?.enabled && data && (
          <SessionDetails sessions={data} params={params} />
        )}
      </div>
    </>
  );
}
