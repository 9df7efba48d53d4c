import { useState } from 'react';

import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { usePhrases } from '../../../../ui/voice/useVoice.ts';
import { DialogPhrases } from '../../../../ui/voice/VoiceLayer.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { isUnauthorized } from '../requests.ts';
import { createRun } from './run.ts';
import { RunButton } from './RunPage.tsx';
import { runSlice, type RunningInstruction } from './runSlice.ts';

const FAILURE = 'instructions.run.checklist.popup.exportFail';

/** Exports the checklist, and ends the run. */
export function ChecklistActions({
  instruction,
  onDone,
}: {
  instruction: RunningInstruction;
  onDone(): void;
}) {
  const t = useTexts();
  const { isMobile, isVuzix } = useKit();
  const run = useService(createRun);
  const { locale, requestingInstructionExport } = useWidgetsState(runSlice.of);
  const [failure, setFailure] = useState<'failed' | 'forbidden'>();

  async function exportChecklist() {
    const outcome = await run.requestInstructionExport(instruction, locale);
    if ('error' in outcome) setFailure(isUnauthorized(outcome.error) ? 'forbidden' : 'failed');
  }
  const closeFailure = () => setFailure(undefined);

  const exportText = t('instructions.run.checklist.button.export');
  const doneText = t('instructions.run.checklist.button.done');
  const okText = t(`${FAILURE}.button.confirm`);
  usePhrases({ [exportText]: exportChecklist, [doneText]: onDone });

  return (
    <>
      {!isMobile && !isVuzix && (
        <RunButton
          isMinor
          icon="picture_as_pdf"
          text={exportText}
          aria-busy={requestingInstructionExport}
          onClick={exportChecklist}
        />
      )}
      <RunButton isPrimary text={doneText} onClick={onDone} />
      {failure && <DialogPhrases phrases={{ [okText]: closeFailure }} />}
      <InfoDialog
        open={failure !== undefined}
        title={t(`${FAILURE}.title`)}
        content={t(failure === 'forbidden' ? `${FAILURE}.content.unauthorized` : `${FAILURE}.content`)}
        agreeText={okText}
        onClose={closeFailure}
      />
    </>
  );
}
