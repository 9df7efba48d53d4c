import type { MonitoredUser, UserListConfig } from '../../../../protocol/monitoring.ts';
import { writeDate } from '../../../../shared/dates.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useKit } from '../../../../ui/kit.ts';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { getDateFilter } from '../calendar.ts';
import { createMonitoringActions, isRunning } from '../monitoringActions.ts';
import { monitoringSlice } from '../monitoringSlice.ts';
import { PieChart } from '../PieChart.tsx';
import { Tile } from '../Tiles.tsx';
import { UserTable } from './UserTable.tsx';

/** Lists the users who were there since the chosen day, who weren't, and who never were. */
export function UserStatistics() {
  const t = useTexts();
  const { language } = useKit();
  const { config, filterStartDate, userStatistics } = useWidgetsState(monitoringSlice.of);
  const { recent_user_activity, inactive_users, never_active_users } = config.user_statistics ?? {};
  const { recent, inactive, neveractive } = userStatistics;

  const { loads } = useService(createMonitoringActions);
  const isOnItsWay = isRunning(useValue(loads).updateNeverActiveUserStatistics) && !neveractive;

  const since = writeDate(getDateFilter(filterStartDate, null).calculatedStartDate, language);
  const slices = [
    {
      id: 'active',
      label: 'Active User',
      value: recent.length,
      tip: t('monitoring.user-statistics.logged-in-between', { '{startDate}': since }),
    },
    {
      id: 'inactive',
      label: 'Inactive User',
      value: inactive.length,
      tip: t('monitoring.user-statistics.not-logged-in-since', { '{date}': since }),
    },
    {
      id: 'never active',
      label: 'Neveractive Users',
      value: neveractive?.length ?? 0,
      tip: t('monitoring.user-statistics.never-active-users'),
    },
  ];

  return (
    <>
      <section className="monitoring-chart">
        <h2>{t('monitoring.call-statistic.session-graph')}</h2>
        {isOnItsWay && <Loader size="small" />}
        {neveractive && (
          <PieChart
            name={t('monitoring.user-statistics')}
            slices={slices.filter(({ value }) => value > 0)}
            writeTip={({ id }) => slices.find((slice) => slice.id === id)!.tip}
          />
        )}
      </section>
      <UserList
        config={recent_user_activity}
        title={t('monitoring.user-statistics.recent-users')}
        icon="person"
        users={recent}
        orderBy="lastConnection"
      />
      <UserList
        config={inactive_users}
        title={t('monitoring.user-statistics.inactive-users')}
        icon="person_off"
        users={inactive}
        orderBy="lastConnection"
      />
      <UserList
        config={never_active_users}
        title={t('monitoring.user-statistics.never-active-users')}
        icon="person_add_disabled"
        users={neveractive ?? []}
        orderBy="created"
      />
    </>
  );
}

interface UserListProps {
  config: UserListConfig | undefined;
  title: string;
  icon: string;
  users: readonly MonitoredUser[];
  orderBy: 'lastConnection' | 'created';
}

function UserList({ config, title, icon, users, orderBy }: UserListProps) {
  if (!config?.enabled) return null;
  return (
    <section className="monitoring-users">
      <h2>{title}</h2>
      <Tile icon={icon} text={title} value={users.length} />
      <UserTable title={title} users={users} rowsPerPage={config.max_table_rows_per_page} orderBy={orderBy} />
    </section>
  );
}
