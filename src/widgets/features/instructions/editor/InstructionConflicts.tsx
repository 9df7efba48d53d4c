import type { InstructionStep, MultipleChoice } from '../../../../protocol/instructions.ts';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { FieldConflicts, type Contested } from '../../editing/FieldConflicts.tsx';
import { STEP_LOOKS } from './sections.ts';
import { useEditor } from './useEditor.ts';

const FORM = 'instructions.editor.instructionForm.input';
const STEP = 'instructions.editor.stepForm';

const NAMES = {
  avatar: 'reusable.editor.image',
  title: `${FORM}.title.label`,
  description: `${FORM}.description.label`,
  voiceControl: `${FORM}.voice.label`,
  finalized: `${FORM}.finalized.label`,
  'steps.title': `${STEP}.input.title.label`,
  'steps.type': `${STEP}.input.type.label`,
  'steps.confirmation': `${STEP}.input.confirmation.label`,
  'steps.content': `${STEP}.input.description.label`,
  'steps.multiplechoice': `${STEP}.input.type.multipleChoice`,
  'steps.inlineFile': `${STEP}.inlineFile.label`,
  'steps.inlineFilePageRange': `${STEP}.inlineFile.label`,
} as const;

const drawHtml = (html: string) => <StoredHtml html={html} />;
const drawStep = (title: string, content: string) => (
  <>
    <strong>{title}</strong>
    {drawHtml(content)}
  </>
);

export function InstructionConflicts(contested: Contested) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const steps = useEditor(({ instruction }) => instruction.steps);
  const locale = useEditor(({ currentLocale }) => currentLocale);

  return (
    <FieldConflicts
      {...contested}
      names={NAMES}
      titleOf={(id) => `${t(`${STEP}.text.title.default`)} ${steps.findIndex((step) => step.id === id) + 1}`}
      drawings={{
        steps: ({ title, content }: InstructionStep) =>
          drawStep(getTranslation(title), getTranslation(content)),
        'steps.type': (type: InstructionStep['type']) => t(`${STEP}.input.type.${STEP_LOOKS[type].text}`),
        'steps.content': drawHtml,
        'steps.multiplechoice': ({ answers }: MultipleChoice) =>
          answers.map(({ title, correct }) => `${correct ? '✓' : '–'} ${title[locale] ?? ''}`).join('\n'),
        'steps.inlineFile': (id: string) =>
          steps.flatMap(({ files }) => files).find((file) => file.id === id)?.name,
        'steps.inlineFilePageRange': (pages: number[]) => pages.join('–'),
      }}
    />
  );
}
