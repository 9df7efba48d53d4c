/** The call that this tab was in when its page went, as after a reload on a bad line. A hang-up leaves none. */
const NAME = 'interrupted-call';
const LONGEST_ABSENCE = 5 * 60_000;

export function rememberCall(callID: string): void {
  sessionStorage.setItem(NAME, `${Date.now()} ${callID}`);
}

export function forgetCall(): void {
  sessionStorage.removeItem(NAME);
}

export function isReturningTo(callID: string): boolean {
  // Another site may know the call's link, and must not switch on the microphone of whoever has just left it.
  const { referrer } = document;
  if (referrer && !referrer.startsWith(`${location.origin}/`)) return false;
  const [leftAt, left] = (sessionStorage.getItem(NAME) ?? '').split(' ');
  return left === callID && Date.now() - Number(leftAt) < LONGEST_ABSENCE;
}
