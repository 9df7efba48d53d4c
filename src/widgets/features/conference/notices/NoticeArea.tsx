import { useEffect, useId, useState } from 'react';

import type { Participant } from '../../../../protocol/conference.ts';
import type { Party } from '../../../../protocol/connection.ts';
import { catchFocus } from '../../../../ui/hooks/usePageFocus.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StageButton } from '../../../../ui/StageButton.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createShownGuests } from '../bridge/liveMedia.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { ConferenceIcon } from '../controls/ConferenceIcon.tsx';
import { memberName } from '../memberName.ts';
import { waitingFor } from '../members.ts';
import { createJoinQuestions } from '../questions/joinQuestions.ts';
import { useOpenQuestion } from '../questions/openQuestions.ts';
import { createNotices, type ShownNotice } from './notices.ts';

import '../../../../ui/notices/notice.css';
import '../../../../ui/settles.css';

/** Shows above the toolbar who waits to be let in, until they are answered, and what has just happened. */
export function NoticeArea() {
  const notice = useValue(useService(createNotices).currentSnackbar);
  return (
    <div className="conference-notices">
      <WaitingGuests />
      <output>{notice && <CustomSnackbar {...notice} key={notice.id} />}</output>
    </div>
  );
}

function CustomSnackbar({ message, icon, variant }: Pick<ShownNotice, 'message' | 'icon' | 'variant'>) {
  return (
    <span className={`notice conference-notice appears ${variant === 'error' ? 'is-error' : ''}`}>
      {icon && (
        <ConferenceIcon value={icon} color="currentColor" style={{ width: 20, height: 20, fontSize: 20 }} />
      )}
      <span className="conference-notice-text">{message}</span>
    </span>
  );
}

function WaitingGuests() {
  const { call, currentParticipant } = useWidgetsState(conferenceSlice.of);
  return (
    <div className="conference-waiting" role="alert">
      {waitingFor(currentParticipant, call).map((guest) => (
        <Knock key={guest.id} guest={guest} isLetIn={call.waitingArea.isAutoAllowing === true} />
      ))}
    </div>
  );
}

/** In ms. A server that lets everybody in by itself may take so long for it. */
const TIME_TO_LET_IN = 3000;

/**
 * Asks the member to let a guest in. For a guest who has just been refused, or is let in by the server, it waits a
 * while.
 */
function Knock({ guest, isLetIn }: { guest: Participant; isLetIn: boolean }) {
  const { quietFor } = useService(createJoinQuestions);
  const [quiet] = useState(() => Math.max(quietFor(guest), isLetIn ? TIME_TO_LET_IN : 0));
  const [isHeard, setHeard] = useState(quiet === 0);
  useEffect(() => {
    const timer = setTimeout(() => setHeard(true), quiet);
    return () => clearTimeout(timer);
  }, [quiet]);
  return isHeard && <WaitingGuest id={guest.id} name={guest.name || guest.id} />;
}

function WaitingGuest({ id, name }: Party) {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const text = t('conference.notification.participantWaiting', { '${0}': memberName(t, name) });
  // The question is asked once, also when the guest changes their name.
  const [question] = useState(text);
  useOpenQuestion(question, id);
  const shown = useService(createShownGuests);
  useEffect(() => {
    const guest = { name };
    shown.set([...shown.get(), guest]);
    return () => shown.set(shown.get().filter((one) => one !== guest));
  }, [shown, name]);
  const textId = useId();
  // The button that was pressed disappears with the guest, and the focus has to go elsewhere.
  useEffect(() => catchFocus, []);
  const answer = (isAllowedToJoin: boolean) =>
    sendConferenceAction({ name: 'join_response', params: { isAllowedToJoin }, destination: id });

  return (
    <div className="notice conference-notice appears">
      <Icon name="person" />
      <span id={textId}>{text}</span>
      <StageButton
        icon="check"
        label={t('conference.participants.accept-join')}
        aria-describedby={textId}
        className="accept settles"
        onClick={() => answer(true)}
      />
      <StageButton
        icon="close"
        label={t('conference.participants.denie-join')}
        aria-describedby={textId}
        className="decline settles"
        isFinal
        onClick={() => answer(false)}
      />
    </div>
  );
}
