import { useCallback } from 'react';

import type { StoredReport } from '../../../../protocol/problemReports.ts';
import { writeDotted } from '../../../../shared/dates.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useRemoval } from '../../../components/records/useRemoval.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { readDate } from '../../callHistory/callEntry.ts';
import { ViewFrame } from '../ViewFrame.tsx';

const InformationCenter = lazyPart(() => import('../../information/InformationCenter.tsx'));

const TEXT = 'admin.problemreports';

/** Anybody can send a report, so anything may stand in it. */
const wordsOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? `${value}` : '';

function momentOf(value: unknown): string {
  const date = readDate(value);
  return date ? writeDotted(date) : wordsOf(value);
}

/** The problem reports that clients have sent. */
export default function Reports() {
  const { dialogs, http, logger } = useShell();
  const t = useTexts();
  const loadAll = useCallback(
    (signal: AbortSignal) => http.call('GET /api/problemreports', { signal }),
    [http],
  );
  const list = useRecords(loadAll);
  const remove = useRemoval(list.load);

  const openProblemReport = (report: StoredReport) =>
    dialogs
      .show(InformationCenter, { data: report }, { fullscreen: true, escapeToClose: false })
      .catch(() => {});

  const deleteReport = ({ _id, date, user }: StoredReport) =>
    remove(
      {
        title: t(`${TEXT}.confirm.title`),
        text: `${wordsOf(date)} - ${wordsOf(user)}`,
        ok: t(`${TEXT}.confirm.delete`),
        cancel: t(`${TEXT}.confirm.cancel`),
      },
      () =>
        http.call('DELETE /api/problemreports/:id', { id: _id }).catch((error: unknown) => {
          logger.error('Could not delete report');
          throw error;
        }),
    );

  return (
    <ViewFrame>
      <RecordList
        list={list}
        emptyIcon="action:report_problem"
        emptyText={t(`${TEXT}.text.noReports`)}
        rowHeight={96}
      >
        {(report) => (
          <li key={report._id} className="record-row">
            <Icon name="action:report_problem" />
            <span className="record-row-words">
              <button
                type="button"
                className="press-area"
                onClick={() => void openProblemReport(report)}
                vuzix-focus="true"
              >
                {momentOf(report.date)}
              </button>
              <span>{`${wordsOf(report.user)} | ${wordsOf(report.device)}`}</span>
              <span>{wordsOf(report.userAgent)}</span>
            </span>
            <IconButton
              icon="action:delete"
              label={`${t(`${TEXT}.confirm.delete`)}: ${momentOf(report.date)}`}
              onClick={() => void deleteReport(report)}
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
