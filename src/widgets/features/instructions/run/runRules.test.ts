// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';

import type { InstructionStep } from '../../../../protocol/instructions.ts';
import { textForSpeech } from '../../../../shared/textForSpeech.ts';
import { readerOf } from '../../../../ui/voice/speechOutputService.ts';
import { createWidgetsStore } from '../../../app/store/store.ts';
import { fileNameOf } from '../requests.ts';
import { anInstruction, aQuestion, aStep } from '../testing.tsx';
import { wordingsOf } from './reading.ts';
import { instructionRunActions, runSlice, type RunProgress } from './runSlice.ts';
import { afterPick, looksOf, shuffled } from './step/questionRules.ts';
import { isNextAllowed, pagesOf } from './step/stepRules.ts';

const { changeCurrentStep, setAnswer, setState } = instructionRunActions;

/** A capital letter asks for a confirmation; what follows the letter is the step's text. */
const stepsOf = (written: string) =>
  written.split(' ').map((words) => {
    const id = words[0]!;
    return aStep(id, { id, confirmation: id < 'a', content: { en: words, de: 'Gleich', fr: '' } });
  });

describe('the run', () => {
  const files = ['image', 'video', 'image', 'audio'].map((fileType, id) => ({
    id: `${id}`,
    fileType,
    name: '',
  }));
  const instruction = anInstruction('Pump', { steps: [aStep('1'), aStep('2', { files }), aStep('3')] });

  it.each<[(1 | -1 | 0)[], number, boolean, string]>([
    [[1, 1, 1, 1], -1, true, '123'],
    [[1, 1, 1, -1, -1], 0, false, '1'],
    [[1, 1, -1, -1], -1, false, '1'],
    [[1, 1, 0], -1, true, '12'],
  ])('after the moves %j', (moves, currentStep, finished, done) => {
    const store = createWidgetsStore();
    store.dispatch(runSlice.action('RESPONSE_INSTRUCTION_RUN', { response: instruction }));
    for (const move of moves) store.dispatch(changeCurrentStep(move));
    const run = runSlice.of(store.getState());
    expect(run).toMatchObject({ currentStep, finished });
    expect(run.instruction?.steps.map((step) => (step.done ? step._id : '')).join('')).toBe(done);
  });

  it.each<[string, string, (1 | -1 | 0)[], string, string]>([
    ['by Next', 'A! b C d e', [1], 'd', 'AbC'],
    ['by Next again after a look back', 'A! b C d e', [1, -1, -1, 1, 1], 'd', 'AbC'],
    ['by way of all that is new', 'A! N b C! d e', [1, 1, 1], 'd', 'ANbC'],
    ['also when steps were moved, and theirs was removed', 'A! C b e', [1], 'e', 'ACb'],
    ['by way of the last step that is left, where theirs was removed', 'A! b C', [1], 'C', 'AbC'],
    ['not when they begin anew', 'A! b C d e', [-1, 1, 1], 'b', 'A'],
  ])('leads back to their place whoever reads a changed warning: %s', (_case, after, moves, at, done) => {
    const store = createWidgetsStore();
    const pump = (written: string) => anInstruction('Pump', { steps: stepsOf(written) });
    const run = () => runSlice.of(store.getState());
    store.dispatch(runSlice.action('RESPONSE_INSTRUCTION_RUN', { response: pump('A b C d e') }));
    for (const move of [1, 1, 1, 1] as const) store.dispatch(changeCurrentStep(move));
    store.dispatch(instructionRunActions.renew(pump(after)));
    for (const move of moves) store.dispatch(changeCurrentStep(move));
    const { steps = [] } = run().instruction ?? {};
    expect(steps[run().currentStep]?.id ?? '').toBe(at);
    expect(steps.map((step) => (step.done ? step.id : '')).join('')).toBe(done);
  });

  it('leads from the checklist to a changed warning, though a step that was added above their place is open', () => {
    const store = createWidgetsStore();
    const pump = (written: string) => anInstruction('Pump', { steps: stepsOf(written) });
    store.dispatch(runSlice.action('RESPONSE_INSTRUCTION_RUN', { response: pump('A b') }));
    for (const move of [1, 1] as const) store.dispatch(changeCurrentStep(move));
    store.dispatch(instructionRunActions.renew(pump('A n b')));
    store.dispatch(changeCurrentStep(1));
    expect(runSlice.of(store.getState())).toMatchObject({ currentStep: -1, finished: true });
    store.dispatch(instructionRunActions.renew(pump('A! n b')));
    expect(runSlice.of(store.getState())).toMatchObject({ currentStep: 0, finished: false });
  });

  it.each(['A! b C d e', 'A b C! d e'])('offers their place again on the start page: %s', (after) => {
    const store = createWidgetsStore();
    const pump = (written: string) => anInstruction('Pump', { steps: stepsOf(written) });
    const run = () => runSlice.of(store.getState());
    store.dispatch(runSlice.action('RESPONSE_INSTRUCTION_RUN', { response: pump('A b C d e') }));
    for (const move of [1, 1, 1, 1, 1] as const) store.dispatch(changeCurrentStep(move));
    store.dispatch(instructionRunActions.renew(pump(after)));
    while (run().currentStep >= 0) store.dispatch(changeCurrentStep(-1));
    expect(run().unfinished?.done).toContain('d');
  });

  it('takes up a lesson where it was left, and keeps each answer once', () => {
    const store = createWidgetsStore();
    const [stored, later] = ['A', 'B'].map((id) => ({ stepId: '1', answers: [id] }));
    store.dispatch(
      setState({ instruction: { lessonRef: instruction }, stepIndex: 1, multipleChoice: [stored!] }),
    );
    store.dispatch(setAnswer([stored!, later!]));
    const run = runSlice.of(store.getState());
    expect(run).toMatchObject({
      currentStep: 1,
      answers: [stored, later],
      images: [files[0], files[2]],
      pdfs: [],
    });
    expect(run.instruction?.steps.map(({ done }) => done)).toEqual([true, false, false]);
    expect(instruction.steps[0]).not.toHaveProperty('done');

    store.dispatch(setState({ stepIndex: -1 }));
    expect(runSlice.of(store.getState())).toEqual({ ...run, currentStep: -1 });
  });
});

describe('whoever goes on', () => {
  /** What a device has kept. */
  const reachedIn = (written: string, step: string, done: string) => ({
    step,
    finished: step === '',
    done: [...done],
    confirmed: [...done].filter((id) => id < 'a'),
    locale: 'en',
    edition: Object.fromEntries(stepsOf(written).map((one) => [one.id, wordingsOf(one, ['en', 'de'])])),
  });

  function goOn(reached: Partial<RunProgress>, ...steps: InstructionStep[]) {
    const store = createWidgetsStore();
    const response = anInstruction('Pump', { steps, locales: ['en', 'de'] });
    store.dispatch(runSlice.action('RESPONSE_INSTRUCTION_RUN', { response }));
    store.dispatch(instructionRunActions.resume(reached));
    const { instruction, currentStep } = runSlice.of(store.getState());
    const idsOf = (is: 'done' | 'isTicked' | 'isNew') =>
      instruction!.steps.map((step) => (step[is] ? step.id : '')).join('');
    const step = instruction!.steps[currentStep]?.id;
    return { step, done: idsOf('done'), confirmed: idsOf('isTicked'), changed: idsOf('isNew') };
  }

  it.each([
    ['finds nothing changed', 'A b C d', 'd', 'A b C d', 'd', 'AC', ''],
    ['isn’t stopped by another step’s comma', 'A b C d', 'd', 'A b, C d,', 'd', 'AC', ''],
    ['reads a new warning first', 'A b C d', 'd', 'A N b C d', 'N', 'AC', 'N'],
    ['reads a changed one again', 'A b C d', 'd', 'A b C! d', 'C', 'A', 'C'],
    ['reads the first of several', 'A b C d', 'd', 'A! b N C! d', 'A', '', 'ANC'],
    ['stays at their own, unticked', 'A b C d', 'C', 'A b C! d', 'C', 'A', 'C'],
    ['meets a later one in time', 'A b C d', 'b', 'A b N C! d', 'b', 'A', ''],
    ['reads what was moved before their step', 'A b C d', 'b', 'C A b d', 'C', 'A', 'C'],
    ['isn’t held up by a removed one', 'A b C d', 'd', 'b d', 'd', '', ''],
    ['goes on behind what is done when theirs is gone', 'A b C d', 'C', 'A b d', 'd', 'A', 'd'],
    ['goes on at the last step when theirs was that', 'A b C d', 'd', 'A b C', 'C', 'AC', 'C'],
    ['finds no step left', 'A b', 'b', '', undefined, '', ''],
    ['keeps a complete checklist', 'A b C', '', 'A b, C', undefined, 'AC', ''],
    ['reads at the end, too', 'A b C', '', 'A b C N', 'N', 'AC', 'N'],
    ['reads at the end what has changed', 'A b C', '', 'A! b C', 'A', 'C', 'A'],
    ['has given up, and finds the tick gone', 'A b C', '-A', 'A! b C', undefined, '', 'A'],
  ])('%s', (_case, before, at, after, step, confirmed, changed) => {
    const all = before.replaceAll(' ', '');
    const reached = at.startsWith('-')
      ? reachedIn(before, '', at.slice(1))
      : reachedIn(before, at, at ? all.slice(0, all.indexOf(at)) : all);
    expect(goOn(reached, ...(after ? stepsOf(after) : []))).toMatchObject({ step, confirmed, changed });
  });

  it('finds the language in which they have read, on the start page, too', () => {
    const store = createWidgetsStore();
    const response = anInstruction('Pump', { steps: stepsOf('A b C'), locales: ['en', 'de'] });
    store.dispatch(runSlice.action('RESPONSE_INSTRUCTION_RUN', { response }));
    store.dispatch(instructionRunActions.offer({ ...reachedIn('A b C', 'b', 'A'), locale: 'de' }));
    expect(runSlice.of(store.getState())).toMatchObject({ locale: 'de', unfinished: { locale: 'de' } });
  });

  it('reads at the end what is new, also after a step was taken out there', () => {
    expect(goOn(reachedIn('A b C', '', 'AC'), ...stepsOf('A C N')).step).toBe('N');
  });

  it('confirms again what was kept without its wording', () => {
    const { edition: _, ...reached } = reachedIn('a B c', 'c', 'aB');
    expect(goOn(reached, ...stepsOf('a B c'))).toMatchObject({ step: 'B', done: 'a', confirmed: '' });
  });

  it.each<[string, Partial<InstructionStep>, boolean]>([
    ['another language', { content: { en: 'A', de: 'Anders', fr: 'Autre' } }, true],
    ['empty fields', { title: { en: 'A', fr: '<p><br></p>' }, inlineFile: 'removed' }, true],
    ['another picture', { files: [{ id: 'new', fileType: 'image', name: '' }] }, false],
    ['another title', { title: { en: 'Stop' } }, false],
  ])('has a warning confirmed that has changed in %s: %s', (_case, change, isConfirmed) => {
    const [warning, next] = stepsOf('A b') as [InstructionStep, InstructionStep];
    const { confirmed } = goOn(reachedIn('A b', 'b', 'A'), { ...warning, ...change }, next);
    expect(confirmed).toBe(isConfirmed ? 'A' : '');
  });

  it('reads in another language what has changed in that one', () => {
    const reached = { ...reachedIn('A b', 'b', 'A'), locale: 'de' };
    const [warning, next] = stepsOf('A b') as [InstructionStep, InstructionStep];
    const changed = { ...warning, content: { ...warning.content, de: 'Gefahr' } };
    expect([goOn(reached, warning, next).step, goOn(reached, changed, next).step]).toEqual(['b', 'A']);
  });
});

it.each([
  ['with both', {}, true],
  ['without the tick', { isConfirmed: false }, false],
  ['without the tick, in a review', { isConfirmed: false, readOnly: true }, true],
  ['without an answer, in a review', { answers: [], readOnly: true }, true],
  ['with an answer under the editor’s id', { answers: [{ stepId: 'editor Oil', answers: ['A'] }] }, false],
  ['with an answer that the question has lost', { answers: [{ stepId: 'Oil', answers: ['Z'] }] }, false],
  ['while the progress is saved', { loadStepProgress: true }, false],
])('Next on a step with a confirmation and a question, %s', (_case, change, isAllowed) => {
  const step = aStep('Oil', { confirmation: true, multiplechoice: aQuestion('A') });
  const complete = { step, isConfirmed: true, answers: [{ stepId: 'Oil', answers: ['B'] }] };
  expect(isNextAllowed({ ...complete, ...change })).toBe(isAllowed);
});

describe('a question', () => {
  it.each([
    ['A', 'ABB', 'B'],
    ['AB', 'ABA', 'B'],
    ['AB', 'CA', 'CA'],
  ])('whose right answers are %s keeps of the picks %s: %s', (correct, picks, chosen) => {
    const block = aQuestion(correct);
    expect([...picks].reduce<string[]>((ids, id) => afterPick(ids, id, block), []).join('')).toBe(chosen);
  });

  const order = { multVariant: 'order' } as const;
  it.each([
    [{}, 'BC', { isLocked: false }, 'A plain, B chosen, C chosen'],
    [{}, 'BC', {}, 'A correct missed, B correct correct, C chosen wrong'],
    [{}, 'BC', { answerActive: true }, 'A plain, B chosen, C chosen'],
    [{ mustBeCorrect: true }, 'BC', {}, 'A plain, B chosen, C chosen'],
    [order, 'ACB', { isLocked: false }, 'A plain, C plain, B plain'],
    [order, 'ACB', {}, 'A correct correct, C chosen wrong, B chosen wrong'],
    [order, 'CB', { answerActive: true }, 'C chosen, B chosen, A chosen'],
  ])('%j with %s and %j shows: %s', (change, ids, state, shown) => {
    const looks = looksOf(aQuestion('AB', change), {
      ids: [...ids],
      isLocked: true,
      answerActive: false,
      ...state,
    });
    expect(
      looks.map(({ answer, colour, mark = '' }) => `${answer.id} ${colour} ${mark}`.trim()).join(', '),
    ).toBe(shown);
  });

  it('never starts in the right order, whatever the lots say', () => {
    expect(shuffled([...'ABC'], () => 0.5)).toEqual([...'BCA']);
  });
});

it.each([
  ['<p>Open</p><p>the&nbsp;<b>val</b>ve<br>now</p>', 'Open the valve now'],
  ['<ul><li>Nuts &amp; bolts</li><li>&lt; 5 bar</li></ul>', 'Nuts & bolts < 5 bar'],
  ['<p><img alt="a > b"></p><style>p {}</style>', ''],
])('of %s is read: %s', (html, words) => expect(textForSpeech(html)).toBe(words));

it.each([
  ['de', 'de-DE', 'Google Deutsch'],
  ['en', 'en-GB', 'Sam'],
  ['es', 'es', 'Paulina'],
  ['tw', 'zh-TW', 'Mei'],
  ['cn', 'zh-CN', undefined],
])('a text in %s is read as %s by %s', (language, lang, name) => {
  const voices = { Anna: 'de-DE', 'Google Deutsch': 'de-DE', Sam: 'en-US', Paulina: 'es_MX', Mei: 'zh-TW' };
  const reader = readerOf(
    language,
    Object.entries(voices).map(([name, lang]) => ({ name, lang })),
  );
  expect([reader.lang, reader.voice?.name]).toEqual([lang, name]);
});

it.each([
  [[3, 5], 3, 5],
  [[], 1, 10],
  [[4], 1, 10],
  [[8, 40], 8, 10],
  [[12, 14], 10, 10],
  [[5, 2], 5, 5],
  [[0, 2], 1, 2],
])('the range %j of ten pages shows %i to %i', (range, first, last) => {
  expect(pagesOf(range, 10)).toEqual({ first, last });
});

it.each([
  [' Oil / filter: when? ', 'Oil  filter when.pdf'],
  ['\\*"<>|', 'instruction.pdf'],
  [`${'a'.repeat(239)} b`, `${'a'.repeat(239)} .pdf`],
])('the title %s gives a file’s name', (title, name) => expect(fileNameOf(title, 'pdf')).toBe(name));
