import type { ReactNode } from 'react';

import type { ProblemReport } from '../../../protocol/problemReports.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { reportSections } from './reportSections.ts';

interface ReportViewProps {
  report: ProblemReport;
  isDeveloping: boolean;
  /** It came from another client: its comment and log are what is read first and last. */
  isStored: boolean;
  /** Shown in this client's own report: the fields for the server's address and the source of updates. */
  address?: ReactNode;
  updates?: ReactNode;
}

export function ReportView({ report, isDeveloping, isStored, address, updates }: ReportViewProps) {
  const t = useTexts();
  return (
    <div className="report">
      {isStored && report.comments && (
        <section>
          <h3>{t('dialog.problemreport.label.comments')}</h3>
          <p className="report-comment">{report.comments}</p>
        </section>
      )}
      {reportSections(report, t, { isDeveloping, isStored }).map(({ title, rows }, place) => (
        <section key={title}>
          <h3>{title}</h3>
          {place === 0 && address}
          <dl>
            {rows.map(([label, value, about]) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>
                  {value}
                  {about === 'updates' && updates}
                </dd>
              </div>
            ))}
          </dl>
        </section>
      ))}
      {isStored && (
        <section className="report-log">
          {report.jsLog.map((line, index) => (
            <p key={index}>{line}</p>
          ))}
        </section>
      )}
    </div>
  );
}
