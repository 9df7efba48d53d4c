import { useEffect } from 'react';

import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { loadsOf } from '../loadsOf.ts';
import { createMonitoringActions } from '../monitoringActions.ts';
import { monitoringSlice } from '../monitoringSlice.ts';
import { CombinedTile, SummaryTiles } from '../Tiles.tsx';
import { UserTable } from '../users/UserTable.tsx';

/** In ms; the figures are those of this moment. */
const PAUSE = 5000;

/** What goes on now, and what went on altogether. */
export function Dashboard() {
  const t = useTexts();
  const actions = useService(createMonitoringActions);
  const { config, dashboardSummary, userStatistics } = useWidgetsState(monitoringSlice.of);
  const { registered = [], anonymous = [] } = userStatistics.live;

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isShown = true;
    const ask = async () => {
      // Asks again only after the answers, which a newer request would make worthless.
      if (!document.hidden) await Promise.all(loadsOf('dashboard', config).map((load) => actions[load]()));
      if (isShown) timer = setTimeout(ask, PAUSE);
    };
    void ask();
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [actions, config]);

  const rowsPerPage = config.user_statistics?.live_users?.max_table_rows_per_page;
  return (
    <>
      <h2>{t('monitoring.dashboard.overview.summary')}</h2>
      <SummaryTiles {...dashboardSummary} />
      <hr />
      <h2>{t('monitoring.dashboard.live-sessions')}</h2>
      <CombinedTile
        figures={[[t('monitoring.dashboard.sessions'), dashboardSummary.numberOfCurrentCalls ?? 0]]}
      />
      <h2>{t('monitoring.dashboard.live-users')}</h2>
      <CombinedTile
        figures={[
          [t('monitoring.dashboard.registered-user'), registered.length],
          [t('monitoring.dashboard.anonymous-users'), anonymous.length],
        ]}
      />
      <UserTable
        title={`${t('monitoring.dashboard.registered-user')}:`}
        users={registered}
        rowsPerPage={rowsPerPage}
      />
      <UserTable
        title={`${t('monitoring.dashboard.anonymous-users')}:`}
        users={anonymous}
        rowsPerPage={rowsPerPage}
        columns={{ name: t('model.user.serviceId') }}
      />
    </>
  );
}
