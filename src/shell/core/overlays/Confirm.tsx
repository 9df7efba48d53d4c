import { Question } from '../../../ui/dialogs/Question.tsx';
import type { DialogProps } from './dialogs.ts';

/** Asks, and resolves when the person agrees; without the text `cancel` it only tells. */
export default function Confirm({ locals, close, cancel }: DialogProps<void>) {
  return (
    <Question
      title={locals.title}
      content={locals.text}
      agreeText={locals.ok}
      disagreeText={locals.cancel}
      onAgree={close}
      onDisagree={locals.cancel && cancel}
    />
  );
}
