import { useState } from 'react';

import { inGroups } from '../../../../shared/rules/serviceNumber.ts';
import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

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
  const isAnswer = feedbackTyp === 'declined' || feedbackTyp === 'unanswered';
  return (
    <Themed>
      <InfoDialog
        open={provideserviceconnecterror && !isRead}
        onClose={() => setRead(true)}
        title={isAnswer ? number : text(`title.${feedbackTyp}`)}
        content={
          isAnswer
            ? t(`conference.participants.calledAgain.${feedbackTyp}`, { '${0}': number })
            : text(`description.${feedbackTyp}`, { '{{caller_id}}': number })
        }
        agreeText={text('button.close')}
      />
    </Themed>
  );
}
