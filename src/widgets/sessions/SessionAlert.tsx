import { useState } from 'react';

import { InfoDialog } from '../../ui/dialogs/QuestionDialog.tsx';
import { useTexts, useWidgetsState } from '../app/useWidgets.ts';
import { inGroups } from './serviceNumber.ts';

/** Says why a session did not come about, once for each attempt. */
export function SessionAlert() {
  const texts = useTexts();
  const { provideInformation, provideserviceconnecterror, feedbackTyp } = useWidgetsState(
    (state) => state.remoteService,
  );
  // An attempt that failed before this screen opened is old news.
  const [isRead, setRead] = useState(provideserviceconnecterror);
  if (isRead && !provideserviceconnecterror) setRead(false);

  const text = (part: string) => texts(`remote.service.alert.${part}`);
  return (
    <InfoDialog
      open={provideserviceconnecterror && !isRead}
      onClose={() => setRead(true)}
      title={text(`title.${feedbackTyp}`)}
      content={texts(`remote.service.alert.description.${feedbackTyp}`, {
        '{{caller_id}}': inGroups(provideInformation.servicenumber),
      })}
      agreeText={text('button.close')}
    />
  );
}
