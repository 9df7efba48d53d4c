import type { ReactNode } from 'react';

import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogActions, DialogContent } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { Icon } from '../../../../ui/icons/Icon.tsx';

import '../../../../ui/dialogs/question.css';
import './decisionDialog.css';

export interface Decision {
  /** A labelled button; else a tile with `text` as its caption. */
  button?: boolean;
  text: string;
  icon?: string;
  variant?: 'outlined' | 'contained';
  disabled?: boolean;
  /** One press destroys something: on glasses it never gets the focus by itself. */
  isFinal?: boolean;
  onClick(): void;
}

interface DecisionDialogProps {
  open: boolean;
  /** Backdrop and Escape; without it only a decision ends the dialog. */
  close?(): void;
  title: string;
  content?: ReactNode;
  cancelButton?: boolean;
  justifyEvenly?: boolean;
  decisions: Decision[];
}

function DecisionButton({ button, text, icon, variant, disabled, isFinal, onClick }: Decision) {
  const press = { disabled, onClick: () => onClick() };
  return button ? (
    <DialogButton variant={variant} isFinal={isFinal} {...press}>
      {icon && <Icon name={icon} />}
      {text}
    </DialogButton>
  ) : (
    <button type="button" className="products-decision-tile" vuzix-focus="true" {...press}>
      {icon && <Icon name={icon} size={64} />}
      {text}
    </button>
  );
}

/** Offers a choice of what to do next. */
export function DecisionDialog(props: DecisionDialogProps) {
  const { open, close, title, content, cancelButton, justifyEvenly, decisions } = props;
  if (!open) return null;
  return (
    <DialogWindow onClose={() => close?.()}>
      <DialogBar title={title} className="question-title" onClose={cancelButton ? close : undefined} />
      {content && (
        <DialogContent isText className="question-text">
          {content}
        </DialogContent>
      )}
      <DialogActions className={`products-decisions ${justifyEvenly ? 'is-even' : ''}`}>
        {decisions.map((decision, position) => (
          <DecisionButton key={position} {...decision} />
        ))}
      </DialogActions>
    </DialogWindow>
  );
}
