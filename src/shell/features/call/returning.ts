import { wasReloaded } from '../../../shared/wasReloaded.ts';
import type { Platform } from '../../core/platform.ts';
import type { Transition } from '../../core/router/router.ts';

/** The call that this tab was in, or was entering, when its page went, as by a reload. A hang-up leaves none. */
interface InterruptedCall {
  callID: string;
  /** Missing where the page's address has it. */
  invitationID?: string;
  /** False for a person who still stood at the door. */
  wasIn: boolean;
  /** The microphone was on, for certain. Missing for a person who was let in, but hadn't arrived in the call yet. */
  wasHeard?: boolean | undefined;
}

const NAME = 'call-to-return-to';
const LONGEST_ABSENCE = 5 * 60_000;

export function rememberCall(call: InterruptedCall): void {
  sessionStorage.setItem(NAME, JSON.stringify({ ...call, leftAt: Date.now() }));
}

const recall = (): Partial<InterruptedCall & { leftAt: number }> =>
  JSON.parse(sessionStorage.getItem(NAME) ?? '{}');

/** The way back for a person who has reloaded the call's own page, whose address names no call. */
export function wayBack(platform: Pick<Platform, 'isPhoneApp'>): Transition | undefined {
  const { callID = '', invitationID } = recall();
  if (!invitationID || !returnTo(callID, platform)?.wasIn) return undefined;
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
  return wasReloaded() || document.referrer.startsWith(`${location.origin}/`);
}

/**
 * How this tab was in the call, if it comes back to it. Another site may know the call's link, and must not switch on
 * the microphone of a person who has just left the call.
 */
export function returnTo(
  callID: string,
  platform: Pick<Platform, 'isPhoneApp'>,
): Pick<InterruptedCall, 'wasIn' | 'wasHeard'> | undefined {
  const { leftAt = 0, wasIn = false, wasHeard, ...left } = recall();
  const absence = Math.abs(Date.now() - leftAt);
  if (left.callID !== callID || absence >= LONGEST_ABSENCE || !isFromHere(platform)) return undefined;
  return { wasIn, wasHeard };
}
