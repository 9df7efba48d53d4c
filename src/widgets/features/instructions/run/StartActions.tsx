import { usePhrases } from '../../../../ui/voice/useVoice.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { placeOf } from './reading.ts';
import { RunButton } from './RunPage.tsx';
import { instructionRunActions, readingOf, runSlice, type RunningInstruction } from './runSlice.ts';

const { changeCurrentStep, resume } = instructionRunActions;

/** Begins the instruction, or goes on with the run that was left. */
export function StartActions(props: { instruction: RunningInstruction; onLeave(): void }) {
  const { instruction, onLeave } = props;
  const t = useTexts();
  const { dispatch } = useWidgets().widgetsStore;
  const { unfinished } = useWidgetsState(runSlice.of);
  const startText = t('instructions.run.start.button.start');
  const cancelText = t('general.button.cancel');
  const goOnText = t('instructions.run.start.button.continue');
  const start = () => dispatch(changeCurrentStep(1));
  const goOn = unfinished && (() => dispatch(resume(unfinished)));
  usePhrases({ [startText]: start, [cancelText]: onLeave, ...(goOn && { [goOnText]: goOn }) });

  const { steps } = instruction;
  const place = unfinished && placeOf(readingOf(unfinished, steps), steps) + 1;
  const placeText = `${t('instructions.editor.stepForm.text.title.default')} ${place}`;
  return (
    <>
      <RunButton isMinor={goOn !== undefined} icon="close" text={cancelText} onClick={onLeave} />
      {goOn && <RunButton text={`${goOnText} (${placeText})`} onClick={goOn} />}
      <RunButton isPrimary text={startText} onClick={start} />
    </>
  );
}
