import { useEffect, useState } from 'react';

import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice, type ConferenceSlice } from '../conferenceSlice.ts';
import { waitingFor } from '../members.ts';
import { Ask } from './Ask.ts';

/** In ms. Most lines that are lost come back before. */
const PATIENCE = 2000;

function attendance({ call, currentParticipant }: ConferenceSlice) {
  const { participants } = call.activeArea;
  const lost = participants.filter(({ isTimedOut }) => isTimedOut).length;
  return { lost, present: participants.length - lost, isLostItself: currentParticipant.isTimedOut };
}

/** Asks whether to wait when the last of the others has lost their connection, until one is back or all have left. */
export function PartnerDisconnectedQuestion() {
  const { widgetsStore } = useWidgets();
  const conference = useService(createConference);
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  const isAsked = useWidgetsState((state) => {
    const { call, currentParticipant } = conferenceSlice.of(state);
    return waitingFor(currentParticipant, call).length > 0;
  });

  useEffect(() => {
    const count = () => attendance(conferenceSlice.of(widgetsStore.getState()));
    let before = count();
    let patience: ReturnType<typeof setTimeout> | undefined;
    const stopWatching = widgetsStore.subscribe(() => {
      const now = count();
      if (now.present > 1 || now.lost === 0) {
        clearTimeout(patience);
        setOpen(false);
      } else if (now.present === 1 && now.lost > before.lost && !now.isLostItself)
        patience = setTimeout(setOpen, PATIENCE, true);
      before = now;
    });
    return () => {
      clearTimeout(patience);
      stopWatching();
    };
  }, [widgetsStore]);

  function answer(endsCall: boolean) {
    setOpen(false);
    if (endsCall) conference.hangupConference();
  }

  // If this question covered the notice of a waiting guest, nobody could answer the guest.
  return (
    isOpen &&
    !isAsked && (
      <Ask
        title={t('conference.dialog.partner-disconnected.title')}
        content={t('conference.dialog.partner-disconnected.content')}
        yes={t('conference.dialog.partner-disconnected.endCall')}
        no={t('conference.dialog.partner-disconnected.waitForPartner')}
        variant="deletion"
        onAnswer={answer}
      />
    )
  );
}
