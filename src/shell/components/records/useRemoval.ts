import { deleteSurely } from '../../../shared/requests/surely.ts';
import type { Wording } from '../../core/overlays/Confirm.tsx';
import { isAgreed } from '../../core/overlays/question.ts';
import { useShell } from '../../core/useShell.ts';
import { type Failure, useAttempt } from './useAttempt.ts';

/** Asks, deletes, says so when that failed, and loads the list anew. Who declines changes nothing. */
export function useRemoval(
  load: () => Promise<unknown>,
  failure: Failure = 'general.label.errorDuringDeletion',
) {
  const { dialogs } = useShell();
  const attempt = useAttempt(load);
  return async (question: Wording, remove: () => Promise<unknown>) => {
    const isWanted = await isAgreed(dialogs, { ...question, isDeletion: true });
    if (isWanted) await attempt(() => deleteSurely(remove), failure);
  };
}
