import { loadCode } from '../../shared/loadCode.ts';
import { inTime } from '../../shared/pause.ts';
import { isAtWork } from '../core/askBeforeReload.ts';
import type { Auth } from '../core/auth/auth.ts';
import type { Shell } from '../core/shell.ts';

type Leaving = Pick<Shell, 'auth' | 'http' | 'keptWork' | 'logger'>;

const LONGEST_WAIT = 3000;

/** Deletes uploads that nobody will use. On a dead line, this must not hold up the sign-out for long. */
async function dropFiles({ http, logger }: Leaving, begun: object[]): Promise<void> {
  if (begun.length === 0) return;
  const drop = loadCode(() => import('./dropUploads.ts')).then(({ dropUploads }) => dropUploads(http, begun));
  await inTime(drop.catch(logger.error), LONGEST_WAIT);
}

/** Ends a sign-in by `end`, and with it what the person has begun here until then. Their texts stay if that fails. */
export async function endWork(shell: Leaving, end: () => unknown): Promise<void> {
  const { auth, keptWork } = shell;
  // The server may end the sign-in here before `end` has its answer: then nobody is signed in any more.
  const { _id } = auth.getCurrentUser();
  // Once signed out, nobody may delete the files.
  await dropFiles(shell, await keptWork.begun());
  await end();
  await keptWork.forget(_id);
}

export const leave = (shell: Leaving, options?: Parameters<Auth['logout']>[0]) =>
  endWork(shell, () => shell.auth.logout(options));

/** Ends every sign-in of the person. */
export const leaveEverywhere = (shell: Leaving) => endWork(shell, () => shell.auth.deleteAllLogins());

/** Whether a sign-out costs what somebody has begun here. */
export const isUnfinished = async ({ keptWork }: Pick<Shell, 'keptWork'>) =>
  isAtWork() || !(await keptWork.isEmpty());

/** A question before a sign-out also says that it does. */
export const withLoss = async (question: string, shell: Pick<Shell, 'keptWork' | 'texts'>) =>
  (await isUnfinished(shell))
    ? `${question} ${shell.texts.t('views.shell.confirm.logout.unfinished')}`
    : question;
