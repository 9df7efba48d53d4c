import type { ReactNode } from 'react';

import { DialogBar } from './DialogBar.tsx';
import { DialogButton, type DialogButtonProps } from './DialogButton.tsx';
import { DialogActions, DialogContent } from './DialogFrame.tsx';

import './question.css';

export interface QuestionProps {
  title: ReactNode;
  content: ReactNode;
  agreeText: ReactNode;
  onAgree(): void;
  /** What is agreed to destroys something: on glasses it never gets the focus by itself. */
  isFinal?: boolean;
  agreeVariant?: DialogButtonProps['variant'];
  /** Without it there is one answer only. */
  disagreeText?: string;
  onDisagree?(): void;
  /** It is the other answer that destroys something. */
  isDisagreeFinal?: boolean;
}

/** What stands inside a dialog that tells or asks something: title, text and the answers. */
export function Question(props: QuestionProps) {
  const { title, content, agreeText, onAgree, isFinal, agreeVariant = 'contained' } = props;
  const { disagreeText, onDisagree, isDisagreeFinal } = props;
  return (
    <>
      <DialogBar title={title} className="question-title" />
      <DialogContent isText className="question-text">
        {content}
      </DialogContent>
      <DialogActions>
        {onDisagree && (
          <DialogButton variant="outlined" isFinal={isDisagreeFinal} onClick={() => onDisagree()}>
            {disagreeText}
          </DialogButton>
        )}
        <DialogButton
          variant={agreeVariant}
          isFinal={isFinal}
          onClick={() => onAgree()}
          autoFocus={!onDisagree}
        >
          {agreeText}
        </DialogButton>
      </DialogActions>
    </>
  );
}
