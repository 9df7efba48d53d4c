import { belongs, type Standing } from '../conference/standing.ts';

export type Way =
  /** The caller gets into the call in which the callee is. */
  | 'enter'
  /** The call begins at once. */
  | 'begin'
  /** The callee's client alone knows whether it is busy. */
  | 'ring'
  /** A push message wakes the callee's phone. */
  | 'wake'
  /** The callee may be back in a moment. */
  | 'wait'
  | 'unreachable';

export interface Callee {
  isThere?: boolean;
  /** They gave the caller the password that they see, and nobody else calls them. */
  isExpecting?: boolean;
  hasPhoneApp?: boolean;
  /** Their line was lost a moment ago. */
  isCutOff?: boolean;
}

/** How a call gets to somebody. `standing` is how the caller stands to the call in which the callee is. */
export function wayTo({ isThere, isExpecting, hasPhoneApp, isCutOff }: Callee, standing?: Standing): Way {
  if (belongs(standing) && standing !== 'left') return 'enter';
  if (isThere) return isExpecting && !standing ? 'begin' : 'ring';
  if (hasPhoneApp) return 'wake';
  return isCutOff ? 'wait' : 'unreachable';
}
