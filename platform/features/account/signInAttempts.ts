import { createAttempts } from '../../core/attempts.ts';
import { HOUR } from '../../core/time.ts';
import { BLOCKED_ACCOUNT } from './demo.ts';

/** Wrong passwords, by e-mail. */
export function createSignInAttempts() {
  const attempts = createAttempts();
  attempts.block(BLOCKED_ACCOUNT, HOUR);
  return attempts;
}
