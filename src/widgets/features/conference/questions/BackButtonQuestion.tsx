import { useEffect, useState } from 'react';

import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { Ask } from './Ask.ts';

/**
 * Asks whether to leave the call when somebody presses the browser's Back, which the shell holds back during a call.
 */
export function BackButtonQuestion() {
  const { shellBridge } = useWidgets();
  const conference = useService(createConference);
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);

  useEffect(() => shellBridge.on('conference:back-button', () => setOpen(true)), [shellBridge]);

  function answer(leaves: boolean) {
    setOpen(false);
    if (leaves) conference.hangupConference();
  }

  return (
    isOpen && (
      <Ask
        title={t('conference.dialog.back-button-confirmation.title')}
        content={t('conference.dialog.back-button-confirmation.content')}
        yes={t('conference.dialog.back-button-confirmation.leave')}
        no={t('conference.dialog.back-button-confirmation.stay')}
        variant="deletion"
        onAnswer={answer}
      />
    )
  );
}
