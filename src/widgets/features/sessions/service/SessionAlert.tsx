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
  return (
    <Themed>
      <InfoDialog
        open={provideserviceconnecterror && !isRead}
        onClose={() => setRead(true)}
        title={text(`title.${feedbackTyp}`)}
        content={text(`description.${feedbackTyp}`, {
          '{{caller_id}}': inGroups(provideInformation.servicenumber),
        })}
        agreeText={text('button.close')}
      />
    </Themed>
  );
}
