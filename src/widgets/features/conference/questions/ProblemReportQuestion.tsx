import { useEffect, useEffectEvent, useState } from 'react';

import type { DeliveredAction } from '../../../../protocol/conference.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { Ask } from './Ask.ts';

/** Asks before a report of this device is sent, unless its own user asked for the report. */
export function ProblemReportQuestion() {
  const { shellBridge } = useWidgets();
  const { received } = useService(createConference);
  const t = useTexts();
  const ownId = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant.id);
  const [comments, setComments] = useState<string>();
  const report = (text: string) => shellBridge.send('conference:receive_problem_report', text);

  const hear = useEffectEvent(({ params }: DeliveredAction<'problem_report'>) => {
    const text = typeof params.comments === 'string' ? params.comments : '';
    // Any member can send any inquirer. The server sets the origin, so that is reliable.
    if (params.inquirer === ownId && (params.originId ?? ownId) === ownId) report(text);
    // One question at a time.
    else if (comments === undefined) setComments(text);
  });
  useEffect(() => received.on('problem_report', (action) => hear(action)), [received]);

  if (comments === undefined) return null;
  return (
    <Ask
      title={t('conference.diagnostic.report.dialog.title')}
      content={t('conference.diagnostic.report.dialog.user.description')}
      yes={t('conference.diagnostic.report.dialog.user.confirm')}
      no={t('conference.diagnostic.report.dialog.user.cancel')}
      onAnswer={(agrees) => {
        setComments(undefined);
        if (agrees) report(comments);
      }}
    />
  );
}
