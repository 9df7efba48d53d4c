import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { CallTrigger, PageRecords } from './pageRecords.ts';

/** Notes what the current intent says about a pushed call, before the shell can hear of it, and starts the shell. */
export function createIntentHandler(page: PageRecords, startNOXAApp: () => void): () => void {
  const triggerCall = (operation: 'prepare' | 'accept' | 'decline', record: CallTrigger) => {
    page.callTrigger = record;
    console.log('PRE: ', operation, record);
  };
  const answerCall = (accepted: boolean) => {
    if (!page.callTrigger) return;
    triggerCall(accepted ? 'accept' : 'decline', { ...page.callTrigger, accepted, ready: true });
  };

  return () => {
    const { type, body } = page.intent;
    if (type === 'call') {
      const { callerId, callerName } = fieldsOf(fieldsOf(body).metadata);
      triggerCall('prepare', {
        id: String(callerId ?? ''),
        name: String(callerName ?? ''),
        accepted: false,
        ready: false,
      });
    } else if (type === 'call_accept' || type === 'call_decline') {
      answerCall(type === 'call_accept');
    } else if (type === 'default') {
      page.callTrigger = null;
    } else if (!page.callTrigger?.ready) {
      answerCall(true);
    }

    if (page.noxaAppStarted) return;
    page.noxaAppStarted = true;
    startNOXAApp();
  };
}
