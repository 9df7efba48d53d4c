import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Wording } from './Confirm.tsx';
import type { DialogOptions, Dialogs } from './dialogs.ts';

const Confirm = lazyPart(() => import('./Confirm.tsx'));

/** Resolves when the person agrees; rejects with the reason when they don't. */
export const ask = (dialogs: Pick<Dialogs, 'show'>, question: Wording, options?: DialogOptions) =>
  dialogs.show(Confirm, question, options);

/** Asks above whatever is open. There is no answer when Escape, Back or `signal` took the question away. */
export const answerTo = (
  dialogs: Pick<Dialogs, 'show'>,
  question: Wording,
  options?: DialogOptions,
): Promise<boolean | undefined> =>
  ask(dialogs, question, { ...options, multiple: true }).then(
    () => true,
    (reason) => (reason === undefined ? false : undefined),
  );

/** Asks above whatever is open; true when the person agrees. */
export const isAgreed = async (...question: Parameters<typeof answerTo>): Promise<boolean> =>
  (await answerTo(...question)) === true;
