import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { CallControl } from '../call/callControl.ts';
import type { Pages } from '../catalogue/pages.ts';
import type { Router, Transition } from '../router/router.ts';
import type { CallTrigger, PageRecords } from '../start/pageRecords.ts';

export interface CallOverUpdateNeeds {
  broadcasts: Pick<Broadcasts, 'on'>;
  callControl: Pick<CallControl, 'getCallID' | 'getDefaultInvitationID'>;
  page: Pick<PageRecords, 'callTrigger'>;
  pages: Pick<Pages, 'routeOf'>;
  router: Pick<Router, 'current' | 'go'>;
}

const NAME = 'call-over-update';

/**
 * The app starts newer pages at their first one: where the person was is noted for them, and a call that begins while
 * they are installed, for that can't be stopped.
 */
export function keepCallOverUpdate({ callControl, page, router }: CallOverUpdateNeeds): void {
  const keep = () => {
    const callID = callControl.getCallID();
    const joinID = callID && `${callID}/${callControl.getDefaultInvitationID()}`;
    sessionStorage.setItem(
      NAME,
      JSON.stringify({ joinID, trigger: page.callTrigger, place: router.current.get() }),
    );
  };
  // Runs before the listeners that hang up with the page.
  addEventListener('pagehide', keep, { capture: true, once: true });
}

/** Goes on with the call, or where the person was, in the pages that took over, while they start. */
export function goOnWithCall({ broadcasts, page, pages, router }: CallOverUpdateNeeds): void {
  const { joinID, trigger, place } = fieldsOf(JSON.parse(sessionStorage.getItem(NAME) ?? '{}'));
  sessionStorage.removeItem(NAME);
  page.callTrigger ??= (trigger as CallTrigger | undefined) ?? null;
  const { name, params } = joinID
    ? { name: 'JOIN', params: { joinID, autoJoin: true } }
    : (fieldsOf(place) as Partial<Transition>);
  // What the former pages could not go on for may be over, as by this very update.
  if (name && !pages.routeOf(name)?.isDeadEnd)
    broadcasts.on('application:started', () => void router.go(name, params));
}
