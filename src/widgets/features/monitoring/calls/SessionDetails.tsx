import { useMemo, useState } from 'react';

import { writePointedDate } from '../../../../shared/dates.ts';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { DataTable } from '../../../../ui/table/DataTable.tsx';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { readDate } from '../calendar.ts';
import { createMonitoringActions, exportParams } from '../monitoringActions.ts';
import type { Sessions } from '../monitoringSlice.ts';
import { moment } from '../writeDates.tsx';

/** "5. Mar 2024 14:07" */
function dateWriter(language: string) {
  const two = (value: number) => String(value).padStart(2, '0');
  return (date: Date) =>
    `${writePointedDate(date, language)} ${two(date.getHours())}:${two(date.getMinutes())}`;
}

interface SessionDetailsProps {
  sessions: Sessions['data'];
  params: Sessions['params'];
}

/** Every session of the period, one by one and as a file. */
export function SessionDetails({ sessions, params }: SessionDetailsProps) {
  const t = useTexts();
  const { language, notify } = useKit();
  const { requestSessionDetailsExport } = useService(createMonitoringActions);
  const [isExporting, setExporting] = useState(false);
  const rows = useMemo(() => {
    const write = dateWriter(language);
    const cellOf = (text: unknown) => {
      const date = readDate(text);
      return date ? moment(date, write) : '';
    };
    return sessions.map(({ startDate, endDate, numberOfParticipants }, place) => ({
      key: String(place),
      data: {
        startDate: cellOf(startDate),
        endDate: cellOf(endDate),
        numberOfParticipants: numberOfParticipants || '',
      },
    }));
  }, [sessions, language]);

  if (rows.length === 0) {
    return (
      <section className="monitoring-chart">
        <h2>{t('monitoring.call-statistic.session-details')}</h2>
        <ListNotice icon="search_off" text={t('monitoring.call-statistic.no-data')} />
      </section>
    );
  }

  const column = (icon: string) => ({
    align: 'center' as const,
    mobileProps: { render: true, isTitle: true, icon },
  });
  return (
    <DataTable
      label={t('monitoring.call-statistic.session-details')}
      list="ADMIN monitoring sessions"
      headCells={[
        {
          ...column('play_arrow'),
          id: 'startDate',
          label: t('monitoring.call-statistic.session-start-date'),
          sortable: true,
        },
        { ...column('stop'), id: 'endDate', label: t('monitoring.call-statistic.session-end-date') },
        {
          ...column('group'),
          id: 'numberOfParticipants',
          label: t('monitoring.call-statistic.participant-count'),
        },
      ]}
      rows={rows}
      order="asc"
      orderBy="startDate"
      rowsPerPage={25}
      rowsPerPageOptions={[25, 50, 100]}
      changeIfMobile
      possibleExportFormats={['CSV']}
      isExporting={isExporting}
      exportTableContent={async () => {
        const urlParams = exportParams(params);
        if (!urlParams) return;
        setExporting(true);
        if (!(await requestSessionDetailsExport({ urlParams }))) notify(t('general.label.error'), 'error');
        setExporting(false);
      }}
    />
  );
}
