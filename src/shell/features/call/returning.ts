import type { Platform } from '../../core/platform.ts';

/** The call that this tab was in when its page went, as after a reload on a bad line. A hang-up leaves none. */
const NAME = 'interrupted-call';
const LONGEST_ABSENCE = 5 * 60_000;

export function rememberCall(callID: string): void {
  sessionStorage.setItem(NAME, `${Date.now()} ${callID}`);
}

export function forgetCall(): void {
  sessionStorage.removeItem(NAME);
}

/** Whether this tab showed the client until now. A link on another site can hide where it stands. */
function isFromHere({ isPhoneApp }: Pick<Platform, 'isPhoneApp'>): boolean {
  // No link opens a page there.
  if (isPhoneApp) return true;
  const { activation } = globalThis.navigation ?? {};
  if (activation) return activation.navigationType === 'reload' || activation.from !== null;
  const [opening] = performance.getEntriesByType('navigation');
  return (
    (opening as PerformanceNavigationTiming | undefined)?.type === 'reload' ||
    document.referrer.startsWith(`${location.origin}/`)
  );
}

/** Another site may know the call's link, and must not switch on the microphone of whoever has just left it. */
export function isReturningTo(callID: string, platform: Pick<Platform, 'isPhoneApp'>): boolean {
  const [leftAt, left] = (sessionStorage.getItem(NAME) ?? '').split(' ');
  const absence = Math.abs(Date.now() - Number(leftAt));
  return left === callID && absence < LONGEST_ABSENCE && isFromHere(platform);
}
