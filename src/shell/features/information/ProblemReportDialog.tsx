import { useId, useState, type FormEvent } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { useUnsaved } from '../../../ui/dialogs/unsaved.ts';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './information.css';

/** What went wrong, in the person's own words; the rest of the report is gathered when it is sent. */
export default function ProblemReportDialog({ close }: DialogProps) {
  const { report } = useShell();
  const t = useTexts();
  const formId = useId();
  const [comments, setComments] = useState('');
  const [isSending, setSending] = useState(false);
  useUnsaved(comments.trim() !== '');

  async function send(event: FormEvent) {
    event.preventDefault();
    if (isSending) return;
    setSending(true);
    // What was typed stays until the server has it.
    if (await report.send(comments.trim())) return close();
    setSending(false);
  }

  return (
    <DialogFrame
      title={t('feature.title.problem_report')}
      onClose={close}
      actions={
        <DialogButton variant="contained" type="submit" form={formId} aria-busy={isSending}>
          {t('general.button.send')}
        </DialogButton>
      }
    >
      <form id={formId} className="problem-report" onSubmit={(event) => void send(event)}>
        <p>{t('dialog.problemreport.text')}</p>
        <StyledTextField
          multiline
          rows={5}
          fullWidth
          autoFocus
          label={t('dialog.problemreport.label.comments')}
          value={comments}
          onChange={({ target }) => isSending || setComments(target.value)}
        />
      </form>
    </DialogFrame>
  );
}
