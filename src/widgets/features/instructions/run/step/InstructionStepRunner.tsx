import { Fragment, useEffect, useRef } from 'react';

import type { StepAnswer } from '../../../../../protocol/training.ts';
import { AgreeDisagreeDialog } from '../../../../../ui/dialogs/QuestionDialog.tsx';
import { MediaFileList } from '../../../../../ui/files/MediaFileList.tsx';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../../../ui/inputs/Checkbox.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { Loader } from '../../../../../ui/notices/Loader.tsx';
import { usePhrases } from '../../../../../ui/voice/useVoice.ts';
import { VoiceHint } from '../../../../../ui/voice/VoiceCommandChips.tsx';
import { DialogPhrases } from '../../../../../ui/voice/VoiceLayer.tsx';
import { useTexts, useWidgets } from '../../../../app/useWidgets.ts';
import { VoiceCommandHelpDialog } from '../../VoiceCommandHelpDialog.tsx';
import { ChangeNotice } from '../ChangeNotice.tsx';
import { instructionRunActions, type RunningStep } from '../runSlice.ts';
import { StepBadge } from '../StepBadge.tsx';
import { TopOfView } from '../TopOfView.tsx';
import { Written } from '../Written.tsx';
import { MultipleChoiceQuestion } from './MultipleChoiceQuestion.tsx';
import { StepNavigation } from './StepNavigation.tsx';
import { isNextAllowed } from './stepRules.ts';
import { StepText } from './StepText.tsx';
import { usePicturesAhead } from './usePicturesAhead.ts';

import './stepRunner.css';

export interface InstructionStepRunnerProps {
  step: RunningStep;
  index: number;
  count: number;
  locale: string;
  /** The answers that were confirmed so far. */
  answers: StepAnswer[];
  /** The run is graded: a question tells neither right nor wrong. */
  answerActive?: boolean;
  /** A finished run is looked at again: nothing needs to be confirmed, and nothing can be answered. */
  readOnly?: boolean;
  /** The host is saving how far the run is. */
  loadStepProgress?: boolean;
  voiceControlActive?: boolean;
  voiceHelpOpen?: boolean;
  /** Asks whether to exit. A host with a question of its own leaves it out. */
  warningOpen?: boolean;
  onNext(): void;
  onPrevious(): void;
  /** The answer was yes; `isComplete` tells whether Next was allowed. */
  onChecklist?(isComplete: boolean): void;
  onOpenWarning?(): void;
  onCloseWarning?(): void;
  onCloseVoiceHelp?(): void;
}

const BANNERS = {
  Basic: undefined,
  Note: { icon: 'info', colour: 'color-warning', name: 'information' },
  Warning: { icon: 'warning', colour: 'color-error', name: 'warning' },
} as const;

/** One step of an instruction or a lesson. It decides when to go on, and asks its host for every move. */
export function InstructionStepRunner(props: InstructionStepRunnerProps) {
  const { step, index, count, locale, answers, answerActive = false, voiceControlActive = false } = props;
  const t = useTexts();
  const { isVuzix, isHmt1, updateKeyFocus } = useKit();
  const container = useRef<HTMLDivElement>(null);
  const back = useRef<HTMLButtonElement>(null);
  const next = useRef<HTMLButtonElement>(null);
  const { widgetsStore } = useWidgets();
  const { dispatch } = widgetsStore;
  const { isTicked: isConfirmed = false, isNew = false } = step;
  const toggle = () => dispatch(instructionRunActions.confirmStep());
  const mayGoOn = isNextAllowed({ ...props, isConfirmed });

  usePicturesAhead();
  useEffect(updateKeyFocus);
  useEffect(() => {
    if (isVuzix) back.current?.focus();
  }, [isVuzix]);
  // From "Back" one step of the keys leads to "Next".
  useEffect(() => {
    if (isConfirmed) back.current?.focus();
  }, [isConfirmed]);

  /**
   * Moves the focus to the next button. With keys the page scrolls there, since people must see the focus. With a
   * finger it stays, with the marks of the answers.
   */
  function goOn() {
    const preventScroll = !document.activeElement?.matches(':focus-visible');
    next.current?.focus({ preventScroll });
  }

  const accept = t('instructions.run.step.annyang.confirmation');
  usePhrases(
    {
      [t('general.button.cancel')]: () => props.onOpenWarning?.(),
      ...(step.confirmation && { [accept]: toggle }),
    },
    voiceControlActive,
  );

  const banner = BANNERS[step.type];
  const files = step.files.filter(({ id }) => id !== step.inlineFile);
  const confirmation = t('instructions.run.step.confirmation');
  return (
    <div ref={container} className="run-step">
      <TopOfView key={`${step.id} ${isNew}`} />
      {(voiceControlActive || isHmt1) && (
        <VoiceCommandHelpDialog
          containerRef={container}
          open={props.voiceHelpOpen}
          onClose={props.onCloseVoiceHelp}
          voiceControlActive={voiceControlActive}
        />
      )}
      <header aria-live="polite" aria-atomic>
        {banner && (
          <h2 className={`run-banner is-${banner.name}`}>
            <Icon name={banner.icon} size={32} className={banner.colour} />
            {t(`instructions.run.step.stepType.${banner.name}`)}
          </h2>
        )}
        <StepBadge index={index} />
        <Written as="h1" texts={step.title} locale={locale} />
      </header>
      <StepNavigation
        index={index}
        count={count}
        mayGoOn={mayGoOn}
        voiceControlActive={voiceControlActive}
        backRef={back}
        nextRef={next}
        onPrevious={props.onPrevious}
        onNext={props.onNext}
      />
      {isNew && <ChangeNotice view="step" />}
      {props.loadStepProgress ? (
        <Loader size="small" />
      ) : (
        <Fragment key={`${index} ${step.id}`}>
          <StepText step={step} locale={locale} voiceControlActive={voiceControlActive} />
          {step.confirmation && (
            <label className="run-confirmation">
              <Checkbox
                label={isHmt1 ? accept : confirmation}
                checked={props.readOnly || isConfirmed}
                disabled={props.readOnly}
                onChange={toggle}
              />
              <span>{confirmation}</span>
              {(voiceControlActive || isHmt1) && <VoiceHint phrase={accept} />}
            </label>
          )}
          {files.length > 0 && (
            <MediaFileList files={files} voiceControlActive={voiceControlActive} disablePDFDownload />
          )}
          {step.multiplechoice && (
            <MultipleChoiceQuestion
              stepId={step._id ?? ''}
              multiplechoice={step.multiplechoice}
              answers={answers}
              answerActive={answerActive}
              readOnly={props.readOnly}
              locale={locale}
              onLocked={goOn}
            />
          )}
        </Fragment>
      )}
      <ExitWarning
        open={props.warningOpen ?? false}
        onClose={() => props.onCloseWarning?.()}
        onExit={() => props.onChecklist?.(mayGoOn)}
      />
    </div>
  );
}

function ExitWarning({ open, onClose, onExit }: { open: boolean; onClose(): void; onExit(): void }) {
  const t = useTexts();
  const yes = t('instructions.run.step.popup.exit.button.confirm');
  const no = t('instructions.run.step.popup.exit.button.cancel');
  const exit = () => {
    onClose();
    onExit();
  };
  return (
    <>
      {open && <DialogPhrases phrases={{ [yes]: exit, [no]: onClose }} />}
      <AgreeDisagreeDialog
        open={open}
        title={t('instructions.run.step.popup.exit.title')}
        content={t('instructions.run.step.popup.exit.content')}
        agreeText={yes}
        isFinal
        disagreeText={no}
        onAgree={exit}
        onDisagree={onClose}
      />
    </>
  );
}
