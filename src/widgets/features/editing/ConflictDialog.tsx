import { useState, type ReactNode } from 'react';

import { isDeletion, type Conflict } from '../../../shared/rules/conflicts.ts';
import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../ui/dialogs/DialogWindow.tsx';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { useTexts } from '../../app/useWidgets.ts';

import './conflictDialog.css';

interface ConflictDialogProps {
  conflicts: Conflict[];
  nameOf(conflict: Conflict): string;
  draw(value: unknown, conflict: Conflict): ReactNode;
  /** `theirs` are those in which the stored version stays. */
  onChoose(theirs: Conflict[]): void;
  onClose(): void;
}

/** Somebody else has changed the same fields: shows both versions of each, and asks which one stays. */
export function ConflictDialog({ conflicts, nameOf, draw, onChoose, onClose }: ConflictDialogProps) {
  const t = useTexts();
  const { height } = useWindowSize();
  const [theirs, setTheirs] = useState<Conflict[]>([]);

  const version = (conflict: Conflict, place: number, side: 'mine' | 'theirs') => {
    const isTheirs = side === 'theirs';
    const others = theirs.filter((one) => one !== conflict);
    return (
      <label className="conflict-version">
        <input
          type="radio"
          name={`conflict-${place}`}
          checked={theirs.includes(conflict) === isTheirs}
          onChange={() => setTheirs(isTheirs ? [...others, conflict] : others)}
          vuzix-focus="true"
        />
        <span>
          <b>{t(`editing.conflict.${side}`)}</b>
          {isDeletion(conflict) && conflict[side] === undefined
            ? t('editing.conflict.deleted')
            : draw(conflict[side], conflict) || '–'}
          {conflict.hasLostFiles && !isTheirs && <b>{t('editing.deleted.files')}</b>}
        </span>
      </label>
    );
  };

  return (
    <DialogWindow
      className="conflict-dialog"
      fullScreen={screen.width < 431 || height <= 420}
      onClose={onClose}
    >
      <DialogFrame
        title={t('editing.conflict.title')}
        actions={
          <>
            <DialogButton onClick={onClose}>{t('products.productEditor.popup.cancel.continue')}</DialogButton>
            <DialogButton variant="contained" onClick={() => onChoose(theirs)}>
              {t('contentmanagement.detail.button.save')}
            </DialogButton>
          </>
        }
      >
        <p>{t('editing.conflict.overtaken')}</p>
        {conflicts.map((conflict, place) => (
          <fieldset key={conflict.path.join(' ')}>
            <legend>{nameOf(conflict)}</legend>
            {version(conflict, place, 'mine')}
            {version(conflict, place, 'theirs')}
          </fieldset>
        ))}
      </DialogFrame>
    </DialogWindow>
  );
}
