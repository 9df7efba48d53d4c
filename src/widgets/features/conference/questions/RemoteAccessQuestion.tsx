import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { memberName } from '../memberName.ts';
import { Ask } from './Ask.ts';
import { createRemoteAccess } from './remoteAccess.ts';

export function RemoteAccessQuestion() {
  const t = useTexts();
  const { asking, respond } = useService(createRemoteAccess);
  const id = useValue(asking);
  const name = useWidgetsState((state) => {
    const { activeArea, absentArea } = conferenceSlice.of(state).call;
    // The member who asked may have left since.
    return [activeArea, absentArea]
      .flatMap(({ participants }) => participants)
      .find((member) => member.id === id)?.name;
  });
  return (
    id !== undefined && (
      <Ask
        title={t('conference.remote-access.title')}
        content={t('conference.remote-access.content', { '{{user}}': memberName(t, name) })}
        yes={t('conference.option.dialog.accept')}
        no={t('conference.option.dialog.decline')}
        onAnswer={(isAllowed) => respond(id, isAllowed)}
      />
    )
  );
}
