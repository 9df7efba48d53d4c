import { useMemo } from 'react';

import type { MonitoredUser, UserListConfig } from '../../../../protocol/monitoring.ts';
import { writeMoment } from '../../../../shared/dates.ts';
import { useKit } from '../../../../ui/kit.ts';
import { DataTable } from '../../../../ui/table/DataTable.tsx';
import type { CellValue } from '../../../../ui/table/rules.ts';
import type { TextTable } from '../../../app/translations.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { readDate } from '../calendar.ts';
import { moment } from '../writeDates.tsx';

/** A column for each field of the first user. */
const columnsOf = ([first]: readonly object[], t: TextTable): Record<string, string> =>
  Object.fromEntries(Object.keys(first ?? {}).map((field) => [field, t(`model.user.${field}`) || field]));

/** Narrow windows have no heads of columns, and two dates look alike. */
const ICONS: Record<string, string> = {
  email: 'email',
  role: 'badge',
  team: 'group',
  device: 'devices',
  created: 'person_add',
  lastConnection: 'login',
  connectedSince: 'login',
};

const cellOf = (value: unknown, write: (date: Date) => string): CellValue => {
  const date = readDate(value);
  if (date) return moment(date, write);
  return typeof value === 'number' ? value : value === null || value === undefined ? '' : String(value);
};

interface UserTableProps {
  title: string;
  users: readonly MonitoredUser[];
  /** Ten unless it is a number. */
  rowsPerPage?: UserListConfig['max_table_rows_per_page'];
  /** The newest first; without it as the server lists them. */
  orderBy?: 'lastConnection' | 'created';
  /** Titles by field; all fields unless told. */
  columns?: Record<string, string>;
}

/** Draws nothing without users. */
export function UserTable({ title, users, rowsPerPage, orderBy, columns }: UserTableProps) {
  const t = useTexts();
  const { language } = useKit();
  const fields = columns ?? columnsOf(users, t);
  const rows = useMemo(() => {
    const write = (date: Date) => writeMoment(date, language);
    return users.map((user, place) => ({
      key: String(place),
      data: Object.fromEntries(Object.entries(user).map(([field, value]) => [field, cellOf(value, write)])),
    }));
  }, [users, language]);
  if (users.length === 0) return null;
  const pageSize = Number(rowsPerPage) || 10;
  return (
    <DataTable
      key={pageSize}
      label={title}
      list={`ADMIN monitoring ${title}`}
      headCells={Object.entries(fields).map(([id, label], place) => ({
        id,
        label,
        sortable: true,
        mobileProps: { render: true, isTitle: place === 0, icon: ICONS[id] },
      }))}
      rows={rows}
      order={orderBy ? 'desc' : 'asc'}
      orderBy={orderBy ?? ''}
      rowsPerPage={pageSize}
      rowsPerPageOptions={[pageSize]}
      changeIfMobile
      isLive
    />
  );
}
