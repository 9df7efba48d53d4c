import { useState } from 'react';

import type { CalledAgain } from '../../../../protocol/calls.ts';
import { inGroups } from '../../../../shared/rules/serviceNumber.ts';
import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { remoteServiceSlice, type FeedbackType } from './remoteServiceSlice.ts';

/** A customer who doesn't come is told of as in a call. */
const ANSWERS: Partial<Record<FeedbackType, CalledAgain>> = {
  declined: 'declined',
  unanswered: 'unanswered',
  notThere: 'unreachable',
};

/** Says why a session did not come about, once for each attempt. */
export default function SessionAlert() {
  const t = useTexts();
  const { provideInformation, provideserviceconnecterror, feedbackTyp } = useWidgetsState(
    remoteServiceSlice.of,
  );
  // An attempt that failed before this screen opened is old news.
  const [isRead, setRead] = useState(provideserviceconnecterror);
  if (isRead && !provideserviceconnecterror) setRead(false);

  const text = (part: string, values?: Record<string, string>) => t(`remote.service.alert.${part}`, values);
  const number = inGroups(provideInformation.servicenumber);
  const answer = feedbackTyp && ANSWERS[feedbackTyp];
  return (
    <Themed>
      <InfoDialog
        open={provideserviceconnecterror && !isRead}
        onClose={() => setRead(true)}
        title={answer ? number : text(`title.${feedbackTyp}`)}
        content={
          answer
            ? t(`conference.participants.calledAgain.${answer}`, { '${0}': number })
            : text(`description.${feedbackTyp}`, { '{{caller_id}}': number })
        }
        agreeText={text('button.close')}
      />
    </Themed>
  );
}
