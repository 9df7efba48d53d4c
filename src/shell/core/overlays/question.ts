import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { DialogOptions, Dialogs } from './dialogs.ts';

const Confirm = lazyPart(() => import('./Confirm.tsx'));

interface Question {
  title: string;
  text: string;
  ok: string;
  /** Without it there is nothing to decide, and the dialog only tells. */
  cancel?: string;
}

/** Resolves when the person agrees; rejects with the reason when they don't. */
export const ask = (dialogs: Pick<Dialogs, 'show'>, question: Question, options?: DialogOptions) =>
  dialogs.show<void>(Confirm, { ...question }, options);

/** Asks above whatever is open; true when the person agrees. */
export const isAgreed = (
  dialogs: Pick<Dialogs, 'show'>,
  question: Question,
  options?: DialogOptions,
): Promise<boolean> =>
  ask(dialogs, question, { ...options, multiple: true }).then(
    () => true,
    () => false,
  );
