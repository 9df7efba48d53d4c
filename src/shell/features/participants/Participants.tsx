import { useState } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { createParticipantsService, type ParticipantEntry } from './participantsService.ts';

import './participants.css';

const cards = (entries: ParticipantEntry[]) => (
  <ul>
    {entries.map((entry) => (
      <Participant key={`${entry.email ?? entry.id} ${entry.inviteID ?? ''}`} participant={entry} />
    ))}
  </ul>
);

function useParticipants() {
  const service = useShell().service(createParticipantsService);
  const { inCall, invited } = useValue(service.lists);
  return { inCall, waiting: service.mayAnswer() ? invited : [] };
}

/** Lists the people in the call and, for experts, those who wait. */
export function Participants() {
  const t = useTexts();
  const { inCall, waiting } = useParticipants();
  return (
    <div className="participants">
      {waiting.length > 0 && (
        <>
          <h3>{t('views.participants.title.waitingArea')}</h3>
          {cards(waiting)}
          <h3>{t('views.participants.title.activeParticipants')}</h3>
        </>
      )}
      {cards(inCall)}
    </div>
  );
}

/** Shows who waits to be let in, for a tool that covers the conference, where members are usually asked. */
export function WaitingArea() {
  const t = useTexts();
  const { waiting } = useParticipants();
  return (
    waiting.length > 0 && (
      <section className="participants is-floating" aria-label={t('views.participants.title.waitingArea')}>
        <h3>{t('views.participants.title.waitingArea')}</h3>
        {cards(waiting)}
      </section>
    )
  );
}

function Participant({ participant }: { participant: ParticipantEntry }) {
  const { id, name, initials, color, email = '', inviteID, invited } = participant;
  const { service, logger, toast } = useShell();
  const { accept, decline } = service(createParticipantsService);
  const t = useTexts();
  const [progress, setProgress] = useState<'open' | 'sending' | 'answered'>('open');

  async function answer(send: (email: string) => Promise<void>) {
    setProgress('sending');
    try {
      await send(email);
      setProgress('answered');
    } catch (error) {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
      setProgress(progress);
    }
  }

  return (
    <li className="participant" style={{ borderInlineStartColor: color }}>
      <span className="participant-initials" aria-hidden="true">
        {initials}
      </span>
      <span className="participant-words">
        {name || t('views.participants.name.unregisteredUser')}
        <small>{id}</small>
      </span>
      {progress === 'sending' && <span className="spinner" />}
      {progress === 'open' && inviteID && (
        <IconButton
          icon="navigation:check"
          label={t('general.button.accept')}
          onClick={() => answer(accept)}
        />
      )}
      {progress !== 'sending' && (inviteID || invited) && (
        <IconButton
          icon="navigation:cancel"
          label={t('general.button.decline')}
          onClick={() => answer(decline)}
        />
      )}
    </li>
  );
}
