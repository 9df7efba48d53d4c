import { memo, useContext, useState } from 'react';

import type { InstructionStep } from '../../../../protocol/instructions.ts';
import { RunningUploadsContext } from '../../../../ui/files/runningUploads.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { DragHandle, type Handle } from '../../../../ui/inputs/SortableList.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { DeletionQuestion } from '../../editing/DeletionQuestion.tsx';
import { useFold } from '../../editing/formPlace.ts';
import { MultipleChoiceEditor } from './MultipleChoiceEditor.tsx';
import { filledSections, SECTIONS, STEP_LOOKS, type Section } from './sections.ts';
import { holdsSomething, isBlank } from './stepRules.ts';
import { FilesSection, TextSection, TypeSection } from './StepSections.tsx';
import { useEditor, useEditorActions } from './useEditor.ts';

const STEP = 'instructions.editor.stepForm';

interface StepFormProps {
  id: string;
  number: number;
  handle: Handle;
}

/** The card of one step. It reads its step itself, so that typing in it draws no other. */
export const StepForm = memo(function StepForm({ id, ...place }: StepFormProps) {
  const step = useEditor(({ instruction }) => instruction.steps.find((one) => one.id === id));
  return step && <StepCard step={step} {...place} />;
});

function useSections(step: InstructionStep, locale: string) {
  const { addMultipleChoice, resetMultipleChoice } = useEditorActions();
  const [shown, setShown] = useState(() => filledSections(step, locale));
  const [shownFor, setShownFor] = useState(locale);
  if (locale !== shownFor) {
    setShownFor(locale);
    if (step.content[locale]) setShown({ ...shown, text: true });
  }

  function toggle(section: Section) {
    setShown({ ...shown, [section]: !shown[section] });
    if (section !== 'multipleChoice') return;
    if (shown.multipleChoice) resetMultipleChoice(step.id);
    else if (!step.multiplechoice) addMultipleChoice(step.id);
  }

  return { shown, toggle };
}

/** Puts the focus into the step that opens, because its author is about to write. */
function enter(content: HTMLElement | null): void {
  content?.querySelector('input')?.focus({ preventScroll: true });
  content?.parentElement?.scrollIntoView({ block: 'nearest' });
}

function StepCard({ step, number, handle }: Omit<StepFormProps, 'id'> & { step: InstructionStep }) {
  const { removeStep, changeStepTitle } = useEditorActions();
  const t = useTexts();
  const locale = useEditor(({ currentLocale }) => currentLocale);
  const { part, isOpen, toggle: fold, onFocus } = useFold<HTMLElement>(step.id);
  const [asking, setAsking] = useState<'step' | 'question' | null>(null);
  const { shown, toggle } = useSections(step, locale);
  const { id, type, multiplechoice } = step;
  const uploads = useContext(RunningUploadsContext);
  const remove = () => {
    uploads?.giveUp(id);
    removeStep(id);
  };
  const name = `${t(`${STEP}.text.title.default`)} ${number}`;
  const title = step.title[locale] ?? '';
  const isLoss = (section: Section) =>
    section === 'multipleChoice' && shown[section] && multiplechoice !== null && !isBlank(multiplechoice);
  const opener = { 'aria-expanded': isOpen, onClick: fold };

  return (
    <article ref={part} className="instruction-step" data-type={type} aria-label={name}>
      <div className="instruction-step-head">
        <IconButton
          className="instruction-step-delete"
          icon="delete"
          label={`${t('general.button.delete')}: ${name}`}
          onClick={() => (holdsSomething(step) ? setAsking('step') : remove())}
        />
        {/* Keys use the arrow button. */}
        <button type="button" className="instruction-step-name" tabIndex={-1} {...opener}>
          <span className="instruction-step-number">{number}</span>
          {type !== 'Basic' && (
            <Icon
              name={STEP_LOOKS[type].icon}
              size={20}
              label={t(`${STEP}.input.type.${STEP_LOOKS[type].text}`)}
            />
          )}
          <span className="instruction-step-title">{title || name}</span>
        </button>
        <DragHandle handle={handle} name={name} />
        <IconButton
          className="instruction-step-arrow"
          icon="expand_more"
          label={`${t(`${STEP}.${isOpen ? 'collapse' : 'expand'}`)}: ${name}`}
          {...opener}
        />
      </div>
      {asking && (
        <DeletionQuestion
          name={asking === 'step' ? name : t(`${STEP}.actionButton.multipleChoice`)}
          onAgree={() => {
            setAsking(null);
            if (asking === 'step') remove();
            else toggle('multipleChoice');
          }}
          onClose={() => setAsking(null)}
        />
      )}
      {isOpen && (
        <div ref={enter} className="instruction-step-content" onFocus={onFocus}>
          <StyledTextField
            label={t(`${STEP}.input.title.label`)}
            value={title}
            onChange={({ target }) => changeStepTitle({ id, title: target.value })}
          />
          <div className="instruction-step-toggles">
            {SECTIONS.map((section) => (
              <button
                key={section.id}
                type="button"
                className="bar-button"
                aria-pressed={shown[section.id]}
                onClick={() => (isLoss(section.id) ? setAsking('question') : toggle(section.id))}
                vuzix-focus="true"
              >
                <Icon name={section.icon} />
                {t(`${STEP}.actionButton.${section.text}`)}
              </button>
            ))}
          </div>
          {shown.type && <TypeSection step={step} />}
          {shown.text && (
            <TextSection key={locale} {...{ id, locale }} content={step.content[locale] ?? ''} />
          )}
          {shown.files && <FilesSection step={step} />}
          {shown.multipleChoice && multiplechoice && (
            <MultipleChoiceEditor stepID={id} block={multiplechoice} locale={locale} />
          )}
        </div>
      )}
    </article>
  );
}
