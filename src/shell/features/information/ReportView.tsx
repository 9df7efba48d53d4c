import type { ReactNode } from 'react';

import type { ProblemReport } from '../../../protocol/problemReports.ts';
import { useTexts } from '../../core/useTexts.ts';
import { reportSections } from './reportSections.ts';

interface ReportViewProps {
  report: ProblemReport;
  isDeveloping: boolean;
  /** It came from another client: its comment and log are what is read first and last. */
  isStored: boolean;
  /** What can be changed here, above the rest. */
  children: ReactNode;
}

export function ReportView({ report, isDeveloping, isStored, children }: ReportViewProps) {
  const t = useTexts();
  return (
    <div className="report">
      {isStored && report.comments && (
        <section>
          <h3>{t('dialog.problemreport.label.comments')}</h3>
          <p className="report-comment">{report.comments}</p>
        </section>
      )}
      {isStored && (
        <section>
          <h3>{t('dialog.infocenter.heading.hostname')}</h3>
          <p>{report.hostname}</p>
        </section>
      )}
      {children}
      {reportSections(report, t, { isDeveloping }).map(({ title, rows }) => (
        <section key={title}>
          <h3>{title}</h3>
          <dl>
            {rows.map(([label, value]) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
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
