import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { BroadcastMessages, Broadcasts } from '../broadcasts.ts';
import type { CallRinging } from '../call/ringing.ts';
import { isQuiet } from '../call/signalling.ts';
import type { Texts } from '../texts/texts.ts';
import type { Wording } from './Confirm.tsx';
import type { DialogOptions, Dialogs } from './dialogs.ts';

export const Confirm = lazyPart(() => import('./Confirm.tsx'));

/** Resolves when the person agrees; rejects with the reason when they don't. */
export const ask = (dialogs: Pick<Dialogs, 'show'>, question: Wording, options?: DialogOptions) =>
  dialogs.show(Confirm, question, { plain: true, ...options });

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

/** Asks a person who leaves a dialog in which something is not saved. */
export const mayLoseWork = (dialogs: Pick<Dialogs, 'show'>, t: Texts['t'], signal?: AbortSignal) =>
  isAgreed(
    dialogs,
    {
      title: t('views.profile.confirm.unsavedChanges'),
      text: t('views.profile.confirm.areYouSure'),
      ok: t('dialog.filemanager.preview.ariaLabel.closeDialog'),
      cancel: t('general.button.back'),
    },
    { signal },
  );

const whenQuiet = ({ ringing }: Pick<CallRinging, 'ringing'>) =>
  new Promise<void>((resolve) => {
    const look = () => {
      if (!isQuiet(ringing.get())) return;
      forget();
      resolve();
    };
    const forget = ringing.watch(look);
    look();
  });

interface Asking {
  broadcasts: Pick<Broadcasts, 'on'>;
  callControl: Pick<CallRinging, 'ringing'>;
  dialogs: Pick<Dialogs, 'show'>;
}

/**
 * Asks a question that comes by itself: it covers no call that rings, and no other dialog takes its place. 'overtaken'
 * when one of `events` came before the answer; then it is gone, and may be asked again.
 */
export async function answerBefore(
  events: (keyof BroadcastMessages)[],
  { broadcasts, callControl, dialogs }: Asking,
  question: Wording,
): Promise<boolean | undefined | 'overtaken'> {
  const life = new AbortController();
  const { signal } = life;
  for (const event of events) broadcasts.on(event, () => life.abort(event), { signal });
  await whenQuiet(callControl);
  const answer = await answerTo(dialogs, question, { kind: 'mustAnswer', signal });
  if (signal.aborted) return 'overtaken';
  life.abort();
  return answer;
}
