import { loadCode } from '../../shared/loadCode.ts';
import { inTime } from '../../shared/pause.ts';
import { isAtWork } from '../core/askBeforeReload.ts';
import type { Auth } from '../core/auth/auth.ts';
import type { Shell } from '../core/shell.ts';

const LONGEST_WAIT = 3000;

/** Nobody is kept signed in by files, nor by a dead line that doesn't even bring the code. */
async function dropFiles({ http, logger }: Pick<Shell, 'http' | 'logger'>, begun: object[]): Promise<void> {
  if (begun.length === 0) return;
  const drop = loadCode(() => import('./dropUploads.ts')).then(({ dropUploads }) => dropUploads(http, begun));
  await inTime(drop.catch(logger.error), LONGEST_WAIT);
}

/** Deletes what the person has begun here, also the files that were uploaded for it. */
export const forgetWork = async (shell: Pick<Shell, 'http' | 'keptWork' | 'logger'>) =>
  dropFiles(shell, await shell.keptWork.forget());

/** Ends a sign-in, and with it what the person has begun here. */
export async function leave(
  shell: Pick<Shell, 'auth' | 'http' | 'keptWork' | 'logger'>,
  options?: Parameters<Auth['logout']>[0],
): Promise<void> {
  await forgetWork(shell);
  await shell.auth.logout(options);
}

/** Ends every sign-in of the person. What was written stays until the server has done it. */
export async function leaveEverywhere(
  shell: Pick<Shell, 'auth' | 'http' | 'keptWork' | 'logger'>,
): Promise<void> {
  const { auth, keptWork } = shell;
  // Afterwards nobody may delete them.
  await dropFiles(shell, await keptWork.begun());
  const { _id } = auth.getCurrentUser();
  await auth.deleteAllLogins();
  // The server's word to all devices may have been faster than its answer.
  await keptWork.forget(_id);
}

/** Whether a sign-out costs what somebody has begun here. */
export const isUnfinished = async ({ keptWork }: Pick<Shell, 'keptWork'>) =>
  isAtWork() || !(await keptWork.isEmpty());

/** A question before a sign-out also says that it does. */
export const withLoss = async (question: string, shell: Pick<Shell, 'keptWork' | 'texts'>) =>
  (await isUnfinished(shell))
    ? `${question} ${shell.texts.t('views.shell.confirm.logout.unfinished')}`
    : question;
