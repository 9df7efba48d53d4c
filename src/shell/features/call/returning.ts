import type { Platform } from '../../core/platform.ts';
import type { Transition } from '../../core/router/router.ts';

/** The call that this tab was in, or was entering, when its page went, as by a reload. A hang-up leaves none. */
const NAME = 'interrupted-call';
const LONGEST_ABSENCE = 5 * 60_000;

export function rememberCall(callID: string, wasIn: boolean, invitationID = ''): void {
  sessionStorage.setItem(NAME, `${Date.now()} ${callID} ${wasIn} ${invitationID}`);
}

/** The way back for a person who has reloaded the call's own page, whose address names no call. */
export function wayBack(platform: Pick<Platform, 'isPhoneApp'>): Transition | undefined {
  const [, callID = '', , invitationID] = (sessionStorage.getItem(NAME) ?? '').split(' ');
  if (!invitationID || returnTo(callID, platform) !== 'inside') return undefined;
  return { name: 'JOIN', params: { joinID: `${callID}/${invitationID}` } };
}

export function forgetCall(): void {
  sessionStorage.removeItem(NAME);
}

/** Whether this tab showed the client until now. A link on another site can hide where it stands. */
function isFromHere({ isPhoneApp }: Pick<Platform, 'isPhoneApp'>): boolean {
  // A phone app shows nothing but the client.
  if (isPhoneApp) return true;
  const { activation } = globalThis.navigation ?? {};
  if (activation) return activation.navigationType === 'reload' || activation.from !== null;
  const [opening] = performance.getEntriesByType('navigation');
  return (
    (opening as PerformanceNavigationTiming | undefined)?.type === 'reload' ||
    document.referrer.startsWith(`${location.origin}/`)
  );
}

/**
 * The place from which this tab comes back to the call, if it does. Another site may know the call's link, and must not
 * switch on the microphone of a person who has just left the call.
 */
export function returnTo(
  callID: string,
  platform: Pick<Platform, 'isPhoneApp'>,
): 'inside' | 'the door' | undefined {
  const [leftAt, left, wasIn] = (sessionStorage.getItem(NAME) ?? '').split(' ');
  const absence = Math.abs(Date.now() - Number(leftAt));
  if (left !== callID || absence >= LONGEST_ABSENCE || !isFromHere(platform)) return undefined;
  return wasIn === 'true' ? 'inside' : 'the door';
}
