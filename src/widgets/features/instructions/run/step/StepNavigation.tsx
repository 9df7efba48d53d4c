import { useId, type Ref } from 'react';

import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { usePhrases } from '../../../../../ui/voice/useVoice.ts';
import { useTexts } from '../../../../app/useWidgets.ts';
import { progressOf } from './stepRules.ts';

interface StepNavigationProps {
  index: number;
  count: number;
  mayGoOn: boolean;
  voiceControlActive: boolean;
  backRef: Ref<HTMLButtonElement>;
  nextRef: Ref<HTMLButtonElement>;
  onPrevious(): void;
  onNext(): void;
}

/** The buttons to the former and the next step, and how many steps there are. */
export function StepNavigation(props: StepNavigationProps) {
  const { index, count, mayGoOn, voiceControlActive, backRef, nextRef, onPrevious, onNext } = props;
  const t = useTexts();
  const { isHmt1 } = useKit();
  const id = useId();
  const isLast = index === count - 1;
  const back = t('instructions.run.step.button.previousStep');
  const next = t(`instructions.run.step.button.${isLast ? 'lastStep' : 'nextStep'}`);
  usePhrases({ [back]: () => onPrevious(), [next]: () => mayGoOn && onNext() }, voiceControlActive);

  return (
    <div className="run-navigation">
      <button
        ref={backRef}
        id={`${id}back`}
        type="button"
        className="button"
        aria-label={back}
        autoFocus={isHmt1}
        onClick={() => onPrevious()}
        vuzix-focus="true"
      >
        <Icon name="arrow_back" />
      </button>
      <div className="run-progress">
        <label htmlFor={`${id}back`}>{back}</label>
        <label htmlFor={`${id}next`} className={mayGoOn ? undefined : 'is-disabled'}>
          {next}
        </label>
        <progress
          max={100}
          value={progressOf(index, count)}
          aria-label={`${t('instructions.editor.stepForm.text.title.default')} ${index + 1} / ${count}`}
        />
      </div>
      <button
        ref={nextRef}
        id={`${id}next`}
        type="button"
        className={`button is-primary ${isLast ? 'is-last' : ''}`}
        aria-label={next}
        autoFocus={isHmt1}
        disabled={!mayGoOn}
        onClick={() => onNext()}
        vuzix-focus="true"
      >
        <Icon name={isLast ? 'done' : 'arrow_forward'} />
      </button>
    </div>
  );
}
