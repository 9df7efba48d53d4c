// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest';

import type { Instruction, InstructionStep } from '../../../../protocol/instructions.ts';
import { filesOf } from '../../../../shared/rules/instructionFiles.ts';
import type { Action } from '../../../app/store/slice.ts';
import { createWidgetsStore } from '../../../app/store/store.ts';
import type { LocalizationChange } from '../../editing/localization.ts';
import { editableOf } from '../record.ts';
import { anInstruction, aQuestion, aStep } from '../testing.tsx';
import { faultOf } from './editorRules.ts';
import { editorSlice } from './editorSlice.ts';
import { holdsSomething, type FileUpdate } from './stepRules.ts';

const { action } = editorSlice;
const stepID = 'editor One';

function after(stored: Partial<Instruction>, ...actions: Action[]) {
  const store = createWidgetsStore();
  const instruction = editableOf(anInstruction('Valve', stored));
  for (const one of [action('INSTRUCTION_BASE_CHANGED', { instruction, creator: 'eve' }), ...actions])
    store.dispatch(one);
  return editorSlice.of(store.getState());
}

test('an instruction from which a server left out what is empty can be edited and saved', () => {
  const steps = [{ id: 'One', multiplechoice: { ...aQuestion('A'), question: undefined } }, { id: 'Two' }];
  const sparse = JSON.parse(JSON.stringify({ _id: 'Valve', title: { en: 'Valve' }, steps }));
  const instruction = editableOf(sparse);
  expect(faultOf(instruction)).toBeUndefined();
  expect(filesOf(instruction)).toEqual([]);
  expect(instruction.steps.map(holdsSomething)).toEqual([true, false]);
});

describe('languages', () => {
  test.each<[LocalizationChange, string[], string[], string]>([
    [{ code: 'fr', method: 'add' }, ['en'], ['de', 'fr'], 'en'],
    [{ code: 'de', method: 'publish' }, ['en', 'de'], [], 'en'],
    [{ code: 'en', method: 'unpublish', selectedLocale: 'de' }, ['en'], ['de'], 'de'],
    [{ code: 'de', method: 'delete', selectedLocale: 'de' }, ['en'], [], 'en'],
  ])('%j', (change, locales, localesInEdit, currentLocale) => {
    const editor = after({ localesInEdit: ['de'] }, action('INSTRUCTION_LOCALIZATION_CHANGED', change));
    expect(editor).toMatchObject({ currentLocale, instruction: { locales, localesInEdit } });
  });

  test('a deleted one loses its texts, but for the answers', () => {
    const { instruction } = after(
      { localesInEdit: ['de'], steps: [aStep('One', { multiplechoice: aQuestion('A') })] },
      action('INSTRUCTION_LOCALIZATION_CHANGED', { selectedLocale: 'de' }),
      action('INSTRUCTION_TITLE_CHANGED', 'Ventil'),
      action('STEP_DESCRIPTION_CHANGED', { id: stepID, locale: 'de', content: 'Ventil' }),
      action('CHANGE_MULTIPLE_CHOICE_TEXT', { stepID, answerID: 'A', title: 'Auf' }),
      action('INSTRUCTION_LOCALIZATION_CHANGED', { code: 'de', method: 'delete' }),
    );
    expect(JSON.stringify(instruction)).not.toContain('Ventil');
    expect(instruction.title.en).toBe('Valve');
    expect(instruction.steps[0]?.multiplechoice?.answers[0]?.title).toEqual({ en: 'A', de: 'Auf' });
  });
});

describe('a question', () => {
  const mark = (answerID: string, correct: boolean) =>
    action('CHANGE_MULTIPLE_CHOICE_CORRECT', { stepID, answerID, correct });
  const remove = (answerID: string) => action('DELETE_MULTIPLE_CHOICE_TEXTFIELD', { stepID, answerID });
  const drag = (destination: { index: number } | null) =>
    action('MULTIPLE_CHOICE_DRAGGED', {
      step: { id: stepID },
      result: { source: { index: 0 }, destination },
    });
  const blockAfter = (correct: string, ...actions: Action[]) =>
    after({ steps: [aStep('One', { multiplechoice: aQuestion(correct) })] }, ...actions).instruction.steps[0]
      ?.multiplechoice;

  // A capital is a correct answer.
  test.each<[string, string, Action[], string]>([
    ['of three answers several may be correct', 'A', [mark('C', true)], 'AbC'],
    ['of two the other takes the opposite', 'A', [remove('C'), mark('A', false)], 'aB'],
    ['two that are left are not both wrong', 'A', [remove('A')], 'Bc'],
    ['nor both correct', 'BC', [remove('A')], 'Bc'],
    ['an answer that is gone changes nothing', 'A', [remove('C'), mark('C', true)], 'Ab'],
    ['an answer moves with its mark', 'A', [drag({ index: 2 })], 'bcA'],
    ['and stays when it is dropped outside', 'A', [drag(null)], 'Abc'],
  ])('%s', (_, correct, actions, expected) => {
    const block = blockAfter(correct, ...actions);
    expect(
      block?.answers.map((answer) => (answer.correct ? answer.id : answer.id.toLowerCase())).join(''),
    ).toBe(expected);
    expect(block?.choices).toBe(expected.replace(/[a-z]/g, '').length);
  });

  test('that was never written is not saved, unless a step is still as it was stored', () => {
    const add = action('INSTRUCTION_ADD_MULTIPLECHOICE', stepID);
    const stepsAfter = (stored: InstructionStep[], ...actions: Action[]) =>
      after({ steps: stored }, ...actions).instruction.steps;
    const save = action('REQUEST_SUBMIT_INSTRUCTION');
    const steps = stepsAfter([aStep('One')], add);
    expect(stepsAfter([aStep('One')], add, save)[0]?.multiplechoice).toBeNull();
    expect(stepsAfter(steps, action('INSTRUCTION_TITLE_CHANGED', 'Pump'), save)).toEqual(steps);
  });
});

test.each<[string, FileUpdate, string, number[]]>([
  ['manual', { inlineFilePageRange: [3, 7] }, 'manual', [3, 7]],
  ['manual', { inlineFilePageRange: [3] }, 'manual', []],
  ['manual', { inlineFile: true }, '', []],
  ['plan', { inlineFile: false }, 'plan', []],
  ['gone', { inlineFile: true }, 'manual', [1, 9]],
])('the options of %s report %j', (fileID, data, inlineFile, inlineFilePageRange) => {
  const files = ['manual', 'plan'].map((id) => ({ id, name: id, fileType: 'application' }));
  const steps = [aStep('One', { files, inlineFile: 'manual', inlineFilePageRange: [1, 9] })];
  const { instruction } = after({ steps }, action('STEP_FILE_UPDATED', { stepID, fileID, data }));
  expect(instruction.steps[0]).toMatchObject({ inlineFile, inlineFilePageRange });
});
