import type { InstructionStep, MultipleChoice } from '../../../../src/protocol/instructions.ts';
import type { Records } from '../../../core/records.ts';
import { dateIn, DAY } from '../../../core/time.ts';
import { enableForDemoTeams, SERVICE_CENTER } from '../../account/demo.ts';
import { openInstructions } from '../table.ts';
import { addDemoFiles } from './files.ts';
import { procedures, type DemoStep, type Words } from './procedures.ts';

const localized = ([en, de = '']: Words) => ({ en, de });

function blockOf(
  { answers, choices = 1, ...kind }: NonNullable<DemoStep['question']>,
  step: string,
): MultipleChoice {
  return {
    question: {},
    answers: answers.map((words, index) => ({
      id: `${step}-${index + 1}`,
      title: localized(words),
      correct: index < choices,
    })),
    choices,
    multVariant: 'normal',
    mustBeCorrect: false,
    ...kind,
  };
}

const stepOf = ({ title, text: [en, de], question, ...rest }: DemoStep, id: string): InstructionStep => ({
  id,
  title: localized(title),
  type: 'Basic',
  confirmation: false,
  content: localized([`<p>${en}</p>`, de && `<p>${de}</p>`]),
  multiplechoice: question ? blockOf(question, id) : null,
  files: [],
  inlineFile: '',
  inlineFilePageRange: [],
  ...rest,
  _id: `stored-${id}`,
});

export function addDemoInstructions(records: Records) {
  enableForDemoTeams(records, 'INSTRUCTIONS');
  enableForDemoTeams(records, 'INSTRUCTIONS_CARE', [SERVICE_CENTER]);
  const instructions = openInstructions(records);
  for (const { daysAgo, isDraft, steps, ...procedure } of procedures(addDemoFiles(records))) {
    instructions.write({
      avatar: [],
      title: {},
      description: {},
      steps: steps.map((step, index) => stepOf(step, `${procedure._id}-${index + 1}`)),
      sharedWithUsers: isDraft ? [] : ['technician', 'lead'],
      sharedWithTeams: [],
      voiceControl: false,
      locales: ['en', 'de'],
      localesInEdit: [],
      finalized: false,
      creator: 'expert',
      date: dateIn(-daysAgo * DAY),
      productReferences: [],
      ...procedure,
    });
  }
}
