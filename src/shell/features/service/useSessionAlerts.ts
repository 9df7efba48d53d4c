import { useEffect } from 'react';

import type { ServiceSessionError } from '../../../protocol/calls.ts';
import { ask } from '../../core/overlays/question.ts';
import { useShell } from '../../core/useShell.ts';

/** Why there is no service session: title and text of the alert for each refusal. */
const alerts: [refusal: ServiceSessionError, title: string, text: string][] = [
  ['wrongCombination', 'couldNotConnect', 'views.provide.alert.wrongCombination'],
  ['unexpectedError', 'couldNotConnect', 'views.provide.alert.unexpectedError'],
  [
    'noConnectionToMediaserver',
    'ariaLabel.noConnectionToMediaserver',
    'views.provide.alert.noConnectionToMediaserver',
  ],
  ['userIsBusy', 'couldNotConnect', 'dialog.contacts.outgoingCall.text.serviceIDIsBusy'],
];

export function useSessionAlerts(callerId: string): void {
  const { broadcasts, dialogs, texts } = useShell();
  useEffect(() => {
    const life = new AbortController();
    for (const [refusal, title, text] of alerts) {
      const tell = () => {
        const words = {
          title: texts.t(`views.provide.alert.${title}`),
          text: texts.t(text, { caller_id: callerId }),
          ok: texts.t('views.provide.alert.button.close'),
        };
        ask(dialogs, words, { clickOutsideToClose: true }).catch(() => {});
      };
      broadcasts.on(`callControl:${refusal}`, tell, life);
    }
    return () => life.abort();
  }, [broadcasts, callerId, dialogs, texts]);
}
