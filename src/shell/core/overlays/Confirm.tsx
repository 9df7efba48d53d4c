import { Question } from '../../../ui/dialogs/Question.tsx';
import { Icon } from '../../../ui/icons/Icon.tsx';
import type { DialogProps } from './dialogs.ts';

export interface Wording {
  title: string;
  text: string;
  ok: string;
  okIcon?: string;
  /** Without it there is nothing to decide, and the dialog only tells. */
  cancel?: string;
  /** Agreeing deletes something. */
  isDeletion?: boolean;
  /** It is the other answer that loses something. */
  isCancelFinal?: boolean;
}

/** Asks, and resolves when the person agrees. */
export default function Confirm({ locals, close, cancel }: DialogProps<Wording>) {
  return (
    <Question
      title={locals.title}
      content={locals.text}
      agreeText={
        <>
          {locals.okIcon && <Icon name={locals.okIcon} />}
          {locals.ok}
        </>
      }
      agreeVariant={locals.isDeletion ? 'deletion' : 'contained'}
      disagreeText={locals.cancel}
      isDisagreeFinal={locals.isCancelFinal}
      onAgree={close}
      onDisagree={locals.cancel ? cancel : undefined}
    />
  );
}
