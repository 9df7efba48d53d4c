import type { Auth } from '../core/auth/auth.ts';
import type { Shell } from '../core/shell.ts';

/** Ends a sign-in, and with it what the person has begun here. */
export async function leave(
  { auth, http, keptWork, logger }: Pick<Shell, 'auth' | 'http' | 'keptWork' | 'logger'>,
  options?: Parameters<Auth['logout']>[0],
): Promise<void> {
  const begun = await keptWork.forget();
  if (begun.length > 0) {
    // Nobody is kept signed in by files.
    const drop = import('./dropUploads.ts').then(({ dropUploads }) => dropUploads(http, begun));
    await drop.catch(logger.error);
  }
  await auth.logout(options);
}

/** A question before a sign-out also says that it costs what somebody has begun here. */
export const withLoss = async (question: string, { keptWork, texts }: Pick<Shell, 'keptWork' | 'texts'>) =>
  (await keptWork.isEmpty()) ? question : `${question} ${texts.t('views.shell.confirm.logout.unfinished')}`;
