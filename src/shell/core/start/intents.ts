import { fieldsOf } from '../../../shared/fieldsOf.ts';
import type { PushMessage } from '../host/host.ts';
import type { CallTrigger, PageRecords } from './pageRecords.ts';

interface Step {
  intents: string[];
  /** The document event that tells the running shell. */
  tells?: 'callControl:callTrigger' | 'notification_clicked';
}

const opensNotification: Step = { intents: ['clicked'], tells: 'notification_clicked' };

/** What a tap on a push message, or on one of its buttons, asks for. */
export function intentsOfPush(
  name: string,
  { additionalData = {} }: PushMessage,
  isCallPending: boolean,
): Step {
  const answer = (intent: string): Step => ({
    intents: isCallPending ? [intent] : ['call', intent],
    tells: 'callControl:callTrigger',
  });
  if (name === 'call_accept' || name === 'call_decline') return answer(name);
  if (name !== 'notification') return opensNotification;

  const { category, foreground } = additionalData;
  if (foreground) return { intents: [] };
  if (!category) return { intents: ['default'] };
  if (category === 'call') return answer('call_accept');
  if (category === 'missed_call' || category === 'conference_invite') {
    return { intents: ['open_notification_center'], tells: 'notification_clicked' };
  }
  return opensNotification;
}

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
