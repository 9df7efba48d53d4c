import { DialogWindow } from './DialogWindow.tsx';
import { Question, type QuestionProps } from './Question.tsx';

interface QuestionDialogProps extends QuestionProps {
  open: boolean;
  fullScreen?: boolean;
  /** Backdrop and Escape; without it only the buttons end the dialog. */
  onClose?(): void;
}

function QuestionDialog({ open, fullScreen, onClose, ...question }: QuestionDialogProps) {
  if (!open) return null;
  return (
    <DialogWindow fullScreen={fullScreen} onClose={onClose}>
      <Question {...question} />
    </DialogWindow>
  );
}

type InfoDialogProps = Pick<QuestionDialogProps, 'open' | 'title' | 'content' | 'agreeText'> & {
  onClose(): void;
};

/** Tells something; one button, the backdrop and Escape close it. */
export function InfoDialog({ onClose, ...props }: InfoDialogProps) {
  return <QuestionDialog {...props} onClose={onClose} onAgree={onClose} />;
}

type AgreeDisagreeDialogProps = QuestionDialogProps &
  Required<Pick<QuestionDialogProps, 'disagreeText' | 'onDisagree'>>;

/** Asks a question with two answers. Give it `onClose` only where closing it unanswered loses nothing. */
export function AgreeDisagreeDialog(props: AgreeDisagreeDialogProps) {
  return <QuestionDialog {...props} />;
}
