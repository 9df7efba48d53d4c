import { loadCode } from '../../shared/loadCode.ts';
import { inTime } from '../../shared/pause.ts';
import type { Auth } from '../core/auth/auth.ts';
import type { Shell } from '../core/shell.ts';

const LONGEST_WAIT = 3000;

/** Nobody is kept signed in by files, nor by a dead line that doesn't even bring the code. */
async function dropFiles({ http, logger }: Pick<Shell, 'http' | 'logger'>, begun: object[]): Promise<void> {
  if (begun.length === 0) return;
  const drop = loadCode(() => import('./dropUploads.ts')).then(({ dropUploads }) => dropUploads(http, begun));
  await inTime(drop.catch(logger.error), LONGEST_WAIT);
}

/** Ends a sign-in, and with it what the person has begun here. */
export async function leave(
  shell: Pick<Shell, 'auth' | 'http' | 'keptWork' | 'logger'>,
  options?: Parameters<Auth['logout']>[0],
): Promise<void> {
  await dropFiles(shell, await shell.keptWork.forget());
  await shell.auth.logout(options);
}

/** Ends every sign-in of the person. What was written stays until the server has done it. */
export async function leaveEverywhere(
  shell: Pick<Shell, 'auth' | 'http' | 'keptWork' | 'logger'>,
): Promise<void> {
  const { auth, keptWork } = shell;
  // Afterwards nobody may delete them.
  await dropFiles(shell, await keptWork.begun());
  await auth.deleteAllLogins();
  await keptWork.forget();
}

/** A question before a sign-out also says that it costs what somebody has begun here. */
export const withLoss = async (question: string, { keptWork, texts }: Pick<Shell, 'keptWork' | 'texts'>) =>
  (await keptWork.isEmpty()) ? question : `${question} ${texts.t('views.shell.confirm.logout.unfinished')}`;
