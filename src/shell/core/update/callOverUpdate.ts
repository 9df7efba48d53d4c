import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { CallControl } from '../call/callControl.ts';
import type { Router } from '../router/router.ts';
import type { CallTrigger, PageRecords } from '../start/pageRecords.ts';

export interface CallOverUpdateNeeds {
  broadcasts: Pick<Broadcasts, 'on'>;
  callControl: Pick<CallControl, 'getCallID' | 'getDefaultInvitationID'>;
  page: Pick<PageRecords, 'callTrigger'>;
  router: Pick<Router, 'go'>;
}

const NAME = 'call-over-update';

/** An installation can't be stopped. A call that begins meanwhile is noted for the pages that take over. */
export function keepCallOverUpdate({ callControl, page }: CallOverUpdateNeeds): void {
  const keep = () => {
    const callID = callControl.getCallID();
    const joinID = callID && `${callID}/${callControl.getDefaultInvitationID()}`;
    sessionStorage.setItem(NAME, JSON.stringify({ joinID, trigger: page.callTrigger }));
  };
  // Runs before the listeners that hang up with the page.
  addEventListener('pagehide', keep, { capture: true, once: true });
}

/** Goes on with the call in the pages that took over, while they start. */
export function goOnWithCall({ broadcasts, page, router }: CallOverUpdateNeeds): void {
  const { joinID, trigger } = fieldsOf(JSON.parse(sessionStorage.getItem(NAME) ?? '{}'));
  sessionStorage.removeItem(NAME);
  page.callTrigger ??= (trigger as CallTrigger | undefined) ?? null;
  if (joinID) broadcasts.on('application:started', () => void router.go('JOIN', { joinID, autoJoin: true }));
}
