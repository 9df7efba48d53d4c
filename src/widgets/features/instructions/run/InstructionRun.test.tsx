// @vitest-environment happy-dom
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { cloneElement } from 'react';
import { expect, it, onTestFinished, vi } from 'vitest';

import type { Instruction } from '../../../../protocol/instructions.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import type { Kit } from '../../../../ui/kit.ts';
import { historyStateService } from '../../../app/addresses/historyStateService.ts';
import { anInstruction, aQuestion, aStep, button, press, showScreen } from '../testing.tsx';
import InstructionRun from './InstructionRun.tsx';
import { InstructionStepRunner } from './step/InstructionStepRunner.tsx';

const runOf = (id: string, query = '') => (
  <InstructionRun params={{ id }} query={new URLSearchParams(query)} />
);

async function showRun(change: Partial<Instruction>, answers = {}, kit: Partial<Kit> = {}) {
  const all = { 'GET instructions/Pump': anInstruction('Pump', change), ...answers };
  const shown = await showScreen(runOf('Pump'), all, kit);
  await button('Start');
  return shown;
}

const title = () => screen.getByRole('heading', { level: 1, hidden: true }).textContent;
const isOpen = async (name: string) => !(await button(name)).disabled;
const ticks = () => screen.getAllByRole<HTMLInputElement>('checkbox').map(({ checked }) => checked);

it('goes on only from a complete step, and ticks none that was left open', async () => {
  const steps = [
    aStep('Power', { confirmation: true }),
    aStep('Oil', { multiplechoice: aQuestion('AB') }),
    aStep('Lid'),
  ];
  const { sent, saved } = await showRun({ steps }, { 'POST instructions/export/pdf': 'PDF' });
  await press('Start');
  expect(await isOpen('Next')).toBe(false);
  fireEvent.click(screen.getByRole('checkbox'));
  expect(document.activeElement).toBe(await button('Back'));
  await press('Next', 'A', 'A');
  expect(await isOpen('Confirm selection')).toBe(false);
  await press('Back');
  expect(ticks()).toEqual([true]);
  await press('Next', 'C');
  expect(await isOpen('Next')).toBe(false);

  await press('Cancel', 'Yes', 'Export Checklist');
  expect(ticks()).toEqual([true, false, false]);
  await waitFor(() => expect(saved).toEqual(['Pump.pdf']));
  expect(sent['POST instructions/export/pdf']).toEqual({
    title: 'Pump',
    locale: 'en',
    steps: [
      { title: 'Power', done: true },
      { title: 'Oil', done: false },
      { title: 'Lid', done: false },
    ],
  });
});

it('keeps an answer with its marks for the run, and nothing for the next one', async () => {
  const steps = [aStep('Oil', { multiplechoice: aQuestion('A') }), aStep('Lid')];
  const { rerender } = await showRun({ steps }, { 'GET instructions/Fan': anInstruction('Fan', { steps }) });
  await press('Start', 'B');
  (await button('Confirm selection')).focus();
  await press('Confirm selection');
  expect(document.activeElement).toBe(await button('Next'));
  await press('Next', 'Back');
  expect(await isOpen('B Wrong')).toBe(false);

  rerender(runOf('Fan'));
  await press('Start');
  expect([await isOpen('B'), await isOpen('Next')]).toEqual([true, false]);
});

it('goes on where it was left, with every tick and answer, until it is cancelled', async () => {
  const steps = [
    aStep('Power', { confirmation: true }),
    aStep('Oil', { confirmation: true, multiplechoice: aQuestion('AB') }),
    aStep('Lid'),
  ];
  const { rerender, kept, shell } = await showRun(
    { steps },
    { 'GET instructions/Fan': anInstruction('Fan') },
  );
  await press('Start');
  fireEvent.click(screen.getByRole('checkbox'));
  await press('Next', 'A', 'B');
  fireEvent.click(screen.getByRole('checkbox'));
  rerender(runOf('Fan'));
  await button('Start');

  rerender(runOf('Pump'));
  await waitFor(() => expect(title()).toBe('Oil'));
  expect(ticks()).toEqual([true]);
  await press('Confirm selection', 'Back');
  expect(ticks()).toEqual([true]);

  const isOnlyRead = () => [...kept.values()].map((work) => fieldsOf(work).isOnlyRead);
  expect(isOnlyRead()).toEqual([false]);
  await press('Cancel', 'Yes');
  expect(isOnlyRead()).toEqual([true]);
  await press('Finalize');
  rerender(<i />);
  // Back leads there.
  shell.send('route', '/instructions/run/Pump');
  rerender(runOf('Pump'));
  await button('Continue (Step 1)');
});

it('begins at each machine anew, and offers the run that was left at the last one', async () => {
  const steps = [aStep('Power', { confirmation: true }), aStep('Oil'), aStep('Lid')];
  const { rerender, widgets, shell } = await showRun({ steps });
  const leave = () => rerender(<i />);
  const comeBack = () => rerender(runOf('Pump'));
  const startFromCard = () => {
    leave();
    widgets.router.go('/instructions');
    widgets.router.go('/instructions/run/Pump');
    comeBack();
    return button('Start');
  };
  const offer = () => screen.queryByRole('button', { name: /^Continue/ })?.textContent;

  await press('Start');
  fireEvent.click(screen.getByRole('checkbox'));
  await press('Next');
  await startFromCard();
  await press('Cancel');
  await startFromCard();
  expect([title(), offer()]).toEqual(['Pump', 'Continue (Step 2)']);
  await press('Start');
  expect([title(), ticks()]).toEqual(['Power', [false]]);
  // They are called on the first step.
  leave();
  shell.send('route', '/instructions/run/Pump');
  comeBack();
  await waitFor(() => expect([title(), ticks()]).toEqual(['Power', [false]]));
  // They had meant the other button, and leave at once.
  await startFromCard();
  await press('Start', 'Back', /^Continue/, 'Back');
  expect([title(), ticks()]).toEqual(['Power', [true]]);

  await press('Next', 'Cancel', 'Yes', 'Finalize');
  await startFromCard();
  expect(offer()).toBe('Continue (Step 2)');
  await press(/^Continue/, 'Next', 'Cancel', 'Yes', 'Finalize');
  await startFromCard();
  expect(offer()).toBe('Continue (Step 3)');
  await press(/^Continue/, 'Finish the instruction');
  await startFromCard();
  expect([title(), offer()]).toEqual(['Pump', undefined]);
});

it('leads nobody back unasked into a run of another tab, nor from its start page', async () => {
  const { rerender, widgets, shell } = await showRun({ steps: [aStep('Power'), aStep('Oil')] });
  await press('Start', 'Next');
  const comeBackAfter = async (lead: () => void) => {
    rerender(<i />);
    lead();
    rerender(runOf('Pump'));
    return button('Continue (Step 2)');
  };
  await comeBackAfter(() => sessionStorage.clear());
  await press(/^Continue/);
  await comeBackAfter(() => widgets.router.go('/instructions/run/Pump'));
  await comeBackAfter(() => shell.send('route', '/instructions/run/Pump'));
});

it('leads nobody past a warning that was added or changed meanwhile, and says so', async () => {
  const power = aStep('Power', { type: 'Warning', confirmation: true });
  const flywheel = { ...power, content: { en: 'The flywheel runs on for 3 minutes' } };
  const lock = aStep('Lock', { confirmation: true });
  const [oil, lid] = [aStep('Oil'), aStep('Lid')];
  let stored = anInstruction('Pump', { steps: [power, lock, oil, lid] });
  const { rerender, widgets } = await showRun({}, { 'GET instructions/Pump': () => stored });
  const change = (...steps: Instruction['steps']) => (stored = anInstruction('Pump', { steps }));
  const call = () => {
    rerender(<i />);
    rerender(runOf('Pump'));
  };
  const isTold = () => screen.queryByText(/was changed meanwhile/) !== null;
  const comesTo = (step: string) => waitFor(() => expect(title()).toBe(step));
  const confirm = () => fireEvent.click(screen.getByRole('checkbox'));

  await press('Start');
  confirm();
  await press('Next');
  confirm();
  await press('Next');
  await comesTo('Oil');
  change(power, lock, { ...oil, content: { en: 'Oil, and a comma' } }, lid);
  call();
  await comesTo('Oil');
  expect(isTold()).toBe(false);

  change(flywheel, lock, oil, lid);
  call();
  await comesTo('Power');
  await press('Back', 'Continue (Step 1)');
  expect([ticks(), isTold(), await isOpen('Next')]).toEqual([[false], true, false]);
  confirm();
  await press('Next');
  expect([title(), isTold()]).toEqual(['Oil', false]);

  change(flywheel, aStep('Valve', { type: 'Warning' }), lock, oil, lid);
  call();
  await comesTo('Valve');
  expect(isTold()).toBe(true);
  await press('Next', 'Next');
  await comesTo('Lid');

  rerender(<i />);
  change({ ...flywheel, files: [{ id: 'f', fileType: 'image', name: 'Wheel' }] }, lock, oil, lid);
  widgets.router.go('/instructions');
  widgets.router.go('/instructions/run/Pump');
  rerender(runOf('Pump'));
  await press('Continue (Step 1)');
  expect([title(), ticks(), isTold()]).toEqual(['Power', [false], true]);
  await press('Cancel', 'Yes');
  expect([ticks(), isTold()]).toEqual([[false, true, true, false], true]);
});

it('has each step confirmed again once it was led back to its start page', async () => {
  await showRun({ steps: [aStep('Power', { confirmation: true }), aStep('Lid')] });
  await press('Start');
  fireEvent.click(screen.getByRole('checkbox'));
  await press('Next', 'Back');
  expect(ticks()).toEqual([true]);
  await press('Back', 'Start');
  expect(ticks()).toEqual([false]);
});

it('lets glasses, which cannot drag, put answers in order', async () => {
  const question = aQuestion('A', { multVariant: 'order' });
  const steps = [aStep('Oil', { multiplechoice: { ...question, answers: question.answers.slice(0, 2) } })];
  await showRun({ steps }, {}, { isVuzix: true, isMobile: true });
  expect(document.activeElement).toBe(await button('Start'));
  await press('Start');
  expect(document.activeElement).toBe(await button('Back'));
  expect(await isOpen('Confirm selection')).toBe(false);
  await press('Move up 2', 'Confirm selection');
  expect(screen.getAllByText('Correct')).toHaveLength(2);
  await press('Finish the instruction');
  expect(screen.queryByRole('button', { name: 'Export Checklist' })).toBeNull();
});

it('hears a phrase exactly while its button can be pressed', async () => {
  const files = [{ id: 'f', fileType: 'image', name: 'Seal' }];
  const steps = [aStep('Power', { confirmation: true, files }), aStep('Lid')];
  const { say, ear, widgets, unmount } = await showRun({ steps, voiceControl: true });
  const after = async (...phrases: string[]) => {
    for (const phrase of phrases) await say(phrase);
    return title();
  };
  expect(await after('Start', 'Back')).toBe('Pump');
  expect(await after('Start', 'Next')).toBe('Power');
  await after('Accept', 'Open image 1');
  await button('Close');
  expect(await after('Next', 'Close')).toBe('Power');
  expect(await after('Cancel', 'Next', 'No')).toBe('Power');
  expect(await after('Next', 'Next')).toBe('Lid');

  await press('Speech recognition');
  expect([await after('Back'), await isOpen('Voice commands')]).toEqual(['Lid', false]);
  await press('Speech recognition');
  expect(await after('Cancel', 'Yes')).toBe('Checklist');
  expect(screen.queryByRole('dialog')).toBeNull();
  await say('Finalize');
  expect(widgets.router.path.get()).toBe('/instructions');
  unmount();
  expect(ear.getLanguage()).toBeUndefined();
});

it('does not read "on" with a refused microphone, and tells why after a press', async () => {
  const notify = vi.fn();
  const { ear } = await showRun({ voiceControl: true }, {}, { notify });
  await screen.findByRole('button', { name: 'Speech recognition', pressed: true });
  act(ear.refuse);
  expect((await button('Speech recognition')).getAttribute('aria-pressed')).toBe('false');
  expect(notify).not.toHaveBeenCalled();
  await press('Speech recognition');
  act(ear.refuse);
  expect(notify).toHaveBeenCalledWith('An error occurred while accessing the microphone.', 'error');
});

it('reads a step in the language of the run, and no longer than it is in sight', async () => {
  const around = document.implementation.createHTMLDocument();
  around.body.innerHTML = '<div><main></main></div>';
  vi.stubGlobal('frameElement', around.querySelector('main'));
  onTestFinished(() => void vi.unstubAllGlobals());
  const steps = [
    aStep('Oil', { content: { de: '<p>Öl</p><p>ablassen</p>' } }),
    aStep('Lid', { content: { de: '<p><img></p>' } }),
  ];
  const { say } = await showRun({ steps, locales: ['fr', 'de'], voiceControl: true });
  const { spoken, state, listVoices, finish } = window.standInSynthesis;
  await press('Open selection', 'German', 'Start');
  listVoices([{ name: 'Anna', lang: 'de-DE' }]);

  await say('Pause');
  await say('Play');
  expect(spoken).toEqual([{ text: 'Öl ablassen', lang: 'de-DE', voice: 'Anna' }]);
  await say('Play');
  await press('Pause');
  expect([state(), spoken.length]).toEqual(['silent', 2]);
  await press('Stop', 'Play');
  expect(state()).toBe('speaking');
  // The menu leads elsewhere, and takes the whole frame away.
  window.dispatchEvent(new Event('pagehide'));
  expect(state()).toBe('silent');
  await press('Play');
  // A call that rings stands at the end of the page, a panel inside it.
  for (const place of [around.body, around.querySelector('div')!]) {
    place.insertAdjacentHTML('beforeend', '<dialog aria-modal="true"></dialog>');
    await waitFor(() => expect(state()).toBe('silent'));
    // What is said now is meant for that.
    await say('Play');
    expect(state()).toBe('silent');
    place.lastElementChild!.remove();
    await press('Play');
  }
  await act(async () => finish());
  await press('Play', 'Next');
  await say('Play');
  expect([state(), await isOpen('Stop')]).toEqual(['silent', false]);
});

it('offers no other try where the instruction was deleted', async () => {
  const { widgets } = await showScreen(runOf('Pump'), { 'GET instructions/Pump': 404 });
  await screen.findByText(/deleted, or is no longer shared/);
  expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull();
  await press('Back');
  expect(widgets.router.path.get()).toBe('/instructions');
});

it('shows and exports what was written in another language only, and says in which', async () => {
  const question = aQuestion('A');
  const warning = aStep('Power', {
    type: 'Warning',
    confirmation: true,
    content: { fr: '<p>Lock it</p>', de: '<p><br></p>' },
    multiplechoice: question,
  });
  const { sent } = await showRun(
    {
      title: { fr: 'Pompe, half written', en: 'Pump', de: '' },
      description: { fr: 'Only in French' },
      locales: ['de', 'en'],
      steps: [warning],
    },
    { 'POST instructions/export/pdf': 'PDF' },
  );
  const languagesOf = async (...words: string[]) => {
    const parts = await Promise.all(words.map((one) => screen.findByText(one)));
    return parts.map((part) => part.closest('[lang]')?.getAttribute('lang')).join(' ');
  };
  await press('Open selection', 'German');
  expect(await languagesOf('Pump', 'Only in French')).toBe('en fr');
  await press('Start');
  expect(await languagesOf('Power', 'Lock it', 'A')).toBe('en fr en');
  await press('Cancel', 'Yes');
  expect(await languagesOf('Power')).toBe('en');
  await press('Export Checklist');
  await waitFor(() =>
    expect(sent['POST instructions/export/pdf']).toEqual({
      title: 'Pump',
      locale: 'de',
      steps: [{ title: 'Power', done: false }],
    }),
  );
});

it('offers another try after a failed fetch, and leads back to the product that it came from', async () => {
  historyStateService.store({ from: 'products', catalogState: { product: 'P' } });
  const answers: Record<string, unknown> = { 'GET instructions/Pump': 500 };
  const { widgets, shell, unmount } = await showScreen(runOf('Pump', 'state=history-state-service'), answers);
  await button('Try again');
  answers['GET instructions/Pump'] = anInstruction('Pump');
  await press('Try again', 'Fullscreen mode', 'Cancel');
  expect(widgets.router.path.get()).toBe('/products?state=history-state-service');
  expect(historyStateService.get()).toEqual({ from: 'instructions', catalogState: { product: 'P' } });
  unmount();
  const wishes = shell.heard.filter(({ eventName }) => eventName === 'instructions:set-fullscreen');
  expect(wishes.map(({ content }) => content)).toEqual([{ enabled: true }, { enabled: false }]);
});

it('leads back to the product that it came from also when a call took its page meanwhile', async () => {
  historyStateService.store({ from: 'products', catalogState: { product: 'P' } });
  const run = runOf('Pump', 'state=history-state-service');
  const { widgets, rerender } = await showScreen(run, { 'GET instructions/Pump': anInstruction('Pump') });
  await press('Start');
  rerender(cloneElement(run, { key: 'after the call' }));
  await press('Finish the instruction', 'Finalize');
  expect(widgets.router.path.get()).toBe('/products?state=history-state-service');
  expect(historyStateService.get()).toEqual({ from: 'instructions', catalogState: { product: 'P' } });
});

it.each([
  [403, /necessary permissions to export this checklist/],
  [undefined, /An error occurred while exporting the checklist/],
])('tells of an export that ends with %s', async (status, text) => {
  const { saved } = await showRun({ steps: [] }, { 'POST instructions/export/pdf': status });
  await press('Start', 'Export Checklist');
  await screen.findByText(text);
  expect(saved).toEqual([]);
});

it('shows a lesson’s step without its content while the progress is saved, and without right and wrong', async () => {
  const step = aStep('Oil', { confirmation: true, multiplechoice: aQuestion('A') });
  const moves = { onNext() {}, onPrevious() {} };
  const lesson = {
    step,
    index: 0,
    count: 2,
    locale: 'en',
    answers: [{ stepId: 'Oil', answers: ['B'] }],
    ...moves,
  };
  const { rerender } = await showScreen(<InstructionStepRunner {...lesson} answerActive readOnly />);
  expect([await isOpen('B'), await isOpen('Next')]).toEqual([false, true]);
  // A press would do nothing: whoever looks at a lesson again has confirmed it.
  expect(screen.getByRole('checkbox')).toMatchObject({ checked: true, disabled: true });
  rerender(<InstructionStepRunner {...lesson} readOnly loadStepProgress />);
  expect([screen.queryByRole('checkbox'), await isOpen('Next')]).toEqual([null, false]);
});

it('runs a record that comes without its empty parts', async () => {
  const sparse = { _id: 'Pump', steps: [{ _id: 'Oil', title: { en: 'Oil' }, inlineFile: 'removed' }] };
  await showScreen(runOf('Pump'), { 'GET instructions/Pump': sparse });
  await press('Start', 'Finish the instruction');
  expect(ticks()).toEqual([true]);
});

const picture = (id: string) => [{ id, name: id, fileType: 'image' }];
const withPictures = (...ids: string[]) => ids.map((id) => aStep(id, { files: picture(id), inlineFile: id }));

it('loads the pictures of all steps with the first one, for there may be no line at the next', async () => {
  const loaded: unknown[] = [];
  class Picture {
    set src(address: string) {
      loaded.push(address.split('/').at(-1));
    }
  }
  vi.stubGlobal('Image', Picture);
  onTestFinished(() => void vi.unstubAllGlobals());
  await showRun({ steps: withPictures('Oil', 'Lid', 'Seal') });
  await press('Start');
  expect(loaded).toEqual(['Oil', 'Lid', 'Seal']);
});

it('shows the new version where a file was replaced while somebody follows the instruction', async () => {
  let stored = anInstruction('Pump', { steps: withPictures('Oil', 'Lid') });
  const notify = vi.fn();
  await showRun({}, { 'GET instructions/Pump': () => stored }, { notify });
  await press('Start', 'Next');
  const shown = () => document.querySelector('img')?.getAttribute('src')?.split('/').at(-1);
  fireEvent.error(document.querySelector('img')!);
  await button('Try again');
  expect(notify).not.toHaveBeenCalled();

  const [oil, lid] = withPictures('Oil', 'Lid');
  const newer = { ...lid!, files: picture('Cover'), inlineFile: 'Cover' };
  stored = anInstruction('Pump', { steps: [oil!, aStep('New'), newer] });
  await press('Try again');
  fireEvent.error(document.querySelector('img')!);
  await waitFor(() => expect(shown()).toBe('Cover'));
  expect(title()).toBe('Lid');
  expect(notify).toHaveBeenCalledTimes(1);
});
