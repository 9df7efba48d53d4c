import { useEffect, useRef, useState } from 'react';

import type { Instruction } from '../../../../protocol/instructions.ts';
import { filesOf } from '../../../../shared/rules/instructionFiles.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useIsListening, useVoiceCommandService } from '../../../../ui/voice/useVoice.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { useNewestFiles } from '../../editing/useNewestFiles.ts';
import { VoiceCommandHelpDialog } from '../VoiceCommandHelpDialog.tsx';
import { Checklist } from './Checklist.tsx';
import { ChecklistActions } from './ChecklistActions.tsx';
import { FullscreenButton, RunButton, RunPage } from './RunPage.tsx';
import { instructionRunActions, runSlice, type RunningInstruction } from './runSlice.ts';
import { StartActions } from './StartActions.tsx';
import { StartPage } from './StartPage.tsx';
import { InstructionStepRunner } from './step/InstructionStepRunner.tsx';
import { TopOfView } from './TopOfView.tsx';
import { useFullscreen } from './useFullscreen.ts';
import { VoiceButtons } from './VoiceButtons.tsx';

import './runViews.css';

const { abandonStep, changeCurrentStep, changeLocale, renew } = instructionRunActions;

/** Listens for as long as the run is shown, where the instruction asks for it and the device can. */
function useVoiceControl({ voiceControl }: RunningInstruction): boolean {
  const voiceCommandService = useVoiceCommandService();
  const { language } = useKit();
  const hasVoice = useWidgets().platformService.isSpeechRecognitionSupported() && voiceControl;
  useEffect(() => {
    if (!hasVoice) return;
    voiceCommandService.init();
    return voiceCommandService.stop;
  }, [voiceCommandService, hasVoice]);
  useEffect(() => voiceCommandService.followLanguage(language), [voiceCommandService, language]);
  return hasVoice;
}

/** The start page, a step or the checklist, each with its actions. */
export function RunViews({ instruction, onLeave }: { instruction: RunningInstruction; onLeave(): void }) {
  const t = useTexts();
  const { isHmt1 } = useKit();
  const { restClient, widgetsStore } = useWidgets();
  const { dispatch } = widgetsStore;
  const { currentStep, finished, locale, answers } = useWidgetsState(runSlice.of);
  const fullscreen = useFullscreen('instructions:set-fullscreen');
  const hasVoice = useVoiceControl(instruction);
  const voiceControlActive = useIsListening();
  const [voiceHelpOpen, setVoiceHelpOpen] = useState(false);
  const [warningOpen, setWarningOpen] = useState(false);
  const container = useRef<HTMLDivElement>(null);
  const findNewest = useNewestFiles<Instruction>({
    files: filesOf(instruction),
    ask: (signal) => restClient.call('GET /api/instructions/:id', { id: instruction._id, signal }),
    filesOf,
    show: (newest) => dispatch(renew(newest)),
  });

  const step = instruction.steps[currentStep];
  const view = finished ? 'checklist' : step ? 'step' : 'start';

  const next = () => dispatch(changeCurrentStep(1));
  const openWarning = () => setWarningOpen(true);
  const closeVoiceHelp = () => setVoiceHelpOpen(false);

  const left = (
    <>
      <FullscreenButton {...fullscreen} />
      {hasVoice && <VoiceButtons onHelp={() => setVoiceHelpOpen(true)} />}
    </>
  );
  const right = {
    start: <StartActions instruction={instruction} onLeave={onLeave} />,
    step: <RunButton icon="close" text={t('general.button.cancel')} onClick={openWarning} />,
    checklist: <ChecklistActions instruction={instruction} onDone={onLeave} />,
  };

  return (
    <div ref={container} onErrorCapture={findNewest}>
      <TopOfView key={view} />
      {!step && (voiceControlActive || isHmt1) && (
        <VoiceCommandHelpDialog
          containerRef={container}
          open={voiceHelpOpen}
          onClose={closeVoiceHelp}
          voiceControlActive={voiceControlActive}
        />
      )}
      <RunPage view={`${view} ${step?.id} ${step?.isNew}`} left={left} right={right[view]}>
        {view === 'start' && (
          <StartPage
            instruction={instruction}
            locale={locale}
            voiceControlActive={voiceControlActive}
            onLocale={(code) => dispatch(changeLocale(code))}
          />
        )}
        {step && (
          <InstructionStepRunner
            step={step}
            index={currentStep}
            count={instruction.steps.length}
            locale={locale}
            answers={answers}
            voiceControlActive={voiceControlActive}
            voiceHelpOpen={voiceHelpOpen}
            warningOpen={warningOpen}
            onNext={next}
            onPrevious={() => dispatch(changeCurrentStep(-1))}
            onChecklist={(isComplete) => dispatch(isComplete ? changeCurrentStep(0) : abandonStep())}
            onOpenWarning={openWarning}
            onCloseWarning={() => setWarningOpen(false)}
            onCloseVoiceHelp={closeVoiceHelp}
          />
        )}
        {finished && <Checklist instruction={instruction} locale={locale} />}
      </RunPage>
    </div>
  );
}
