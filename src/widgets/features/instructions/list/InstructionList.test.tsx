// @vitest-environment happy-dom
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';

import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { editorSlice } from '../editor/editorSlice.ts';
import { anInstruction, button, press, showScreen } from '../testing.tsx';
import InstructionList from './InstructionList.tsx';
import { createList } from './list.ts';

vi.mock('../../../../shared/pause.ts', () => ({ pause: async () => {} }));

const pump = anInstruction('Pump', { productReferences: [{ id: 'P', sections: ['care'] }] });
const fan = anInstruction('Fan');
const LIST = 'GET instructions/';

async function choose(action: string) {
  const card = within(await screen.findByRole('article'));
  const toggle = card.queryByRole('button', { expanded: false });
  if (toggle) fireEvent.click(toggle);
  fireEvent.click(card.getAllByRole('button', { name: action }).at(-1)!);
}

it('tells that the list failed, not that it is empty, and tries again', async () => {
  const answers: Record<string, unknown> = { [LIST]: 500 };
  await showScreen(<InstructionList />, answers);
  await button('Try again');
  expect(screen.queryByText('No instructions available')).toBeNull();
  answers[LIST] = [];
  await press('Try again');
  await screen.findByText('No instructions available');
});

it('opens the editor with the instruction that it has locked', async () => {
  const { widgets } = await showScreen(<InstructionList />, {
    [LIST]: [pump],
    'POST instructions/Pump/edit/': pump,
  });
  await choose('Edit');
  await waitFor(() => expect(widgets.router.path.get()).toBe('/instructions/edit/Pump'));
  expect(editorSlice.of(widgets.widgetsStore.getState()).originalInstruction?.title).toMatchObject({
    en: 'Pump',
    fa: '',
  });
});

it('gives back a lock that comes after the list was left, and leaves the editor alone', async () => {
  let grant = (_answer: object) => {};
  const lock = new Promise((resolve) => (grant = resolve));
  const { widgets, sent, unmount } = await showScreen(<InstructionList />, {
    [LIST]: [pump],
    'POST instructions/Pump/edit/': lock,
    'POST instructions/Pump': {},
  });
  await choose('Edit');
  widgets.router.go('/instructions/create');
  unmount();
  grant(pump);
  await waitFor(() => expect(sent['POST instructions/Pump']).toEqual({ instruction: null }));
  expect(editorSlice.of(widgets.widgetsStore.getState()).originalInstruction).toBeUndefined();
  expect(widgets.router.path.get()).toBe('/instructions/create');
});

it.each([
  ['Edit', 'POST instructions/Pump/edit/', 409, /cannot be accessed/],
  ['Edit', 'POST instructions/Pump/edit/', undefined, /Please try again later/],
  ['Edit', 'POST instructions/Pump/edit/', 500, /cannot be accessed/],
  ['Edit', 'POST instructions/Pump/edit/', 404, /does not exist any more/],
  ['Delete', 'DELETE instructions/Pump', 409, /cannot be deleted/],
  ['Delete', 'DELETE instructions/Pump', undefined, /Please try again later/],
  ['Export', 'GET instructions/Pump/export/zip', 403, /necessary permissions/],
  ['Export', 'GET instructions/Pump/export/zip', 500, /while exporting/],
])('%s (%s) that ends with %s says %s', async (action, request, status, text) => {
  await showScreen(<InstructionList />, { [LIST]: [pump], [request]: status });
  await choose(action);
  if (action === 'Delete') fireEvent.click(within(screen.getByRole('dialog')).getByText('Delete'));
  await screen.findByText(text);
  expect(screen.getByRole('article', { hidden: true }).textContent).toContain('Pump');
});

it('keeps what was imported while a delete was under way', async () => {
  let confirm = (_answer: object) => {};
  const deleted = new Promise((resolve) => (confirm = resolve));
  const { widgets } = await showScreen(<InstructionList />, {
    [LIST]: [pump],
    'DELETE instructions/Pump': deleted,
  });
  await choose('Delete');
  fireEvent.click(within(screen.getByRole('dialog', { name: 'Delete: Pump' })).getByText('Delete'));
  await screen.findByRole('button', { busy: true });
  await widgets.service(createList).requestImportInstruction(Promise.resolve(anInstruction('Fan')));
  confirm({});
  await waitFor(() => expect(screen.getByRole('article').textContent).toContain('Fan'));
});

it.each([
  ['has arrived when its answer got lost', 0, [pump], { response: { _id: 'Fan' } }],
  ['has arrived when a gateway gave up', 504, [pump], { response: { _id: 'Fan' } }],
  ['is refused though another one is new', 400, [pump], { error: { status: 400 } }],
  ['got lost after another one was made elsewhere', 0, [pump, fan], { error: { status: 0 } }],
])('an import %s, and the list shows what is there', async (_, status, before, expected) => {
  const answers: Record<string, unknown> = { [LIST]: [pump] };
  const { widgets } = await showScreen(<InstructionList />, answers);
  await screen.findByText('Pump');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const lists = [before];
  answers[LIST] = () => lists.pop() ?? [pump, fan];
  const upload = Promise.reject(new RequestError(status));
  const outcome = widgets.service(createList).requestImportInstruction(upload);
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  vi.useRealTimers();
  expect(await outcome).toMatchObject(expected);
  await screen.findByText('Fan');
});

it('keeps what was imported while the list was on its way', async () => {
  let tell = (_answer: object) => {};
  const early = new Promise((resolve) => (tell = resolve));
  const answers: Record<string, unknown> = { [LIST]: early };
  const { widgets } = await showScreen(<InstructionList />, answers);
  answers[LIST] = [pump, anInstruction('Fan')];
  await widgets.service(createList).requestImportInstruction(Promise.resolve(anInstruction('Fan')));
  await act(async () => tell([pump]));
  await screen.findByText('Pump');
  expect(screen.getAllByText('Fan')).not.toEqual([]);
});

it('lets whoever comes back during an import close the dialog for the next one', async () => {
  const { widgets } = await showScreen(<InstructionList />, { [LIST]: [pump] });
  const upload = new Promise<never>(() => {});
  await act(async () => void widgets.service(createList).requestImportInstruction(upload));
  await press(/Import instructions/);
  await press('Cancel');
  expect(screen.queryByRole('dialog')).toBeNull();
});

it('shows an import once, though the list had it before its answer came', async () => {
  const { widgets } = await showScreen(<InstructionList />, { [LIST]: [pump, fan] });
  await screen.findByText('Fan');
  await act(async () => {
    await widgets.service(createList).requestImportInstruction(Promise.resolve(fan));
  });
  expect(screen.getAllByRole('article')).toHaveLength(2);
});

it('links products only once the server has agreed, and forgets what was cancelled', async () => {
  const sections = ['care', 'repair'].map((id) => ({ id, name: { en: id } }));
  const answers: Record<string, unknown> = { [LIST]: [pump] };
  const { sent } = await showScreen(<InstructionList />, answers);
  const tick = async (name: string) => fireEvent.click(await screen.findByRole('checkbox', { name }));
  const ticked = () =>
    screen.getAllByRole('checkbox', { checked: true }).map((box) => box.getAttribute('aria-label'));
  const reopen = async () => {
    await waitFor(() => expect(screen.queryByRole('dialog', { hidden: true })).toBeNull());
    await choose('Reference');
    await press(/^Press/);
  };

  await choose('Reference');
  await button('Try again');
  answers['GET product/'] = [
    { _id: 'P', name: { en: 'Press' }, sections },
    { _id: 'E', name: { en: 'Empty' }, sections: [] },
  ];
  await press('Try again', /^Press/);
  expect(screen.queryByText('Empty')).toBeNull();
  await tick('care');
  await press('Cancel');
  await reopen();
  expect(ticked()).toEqual(['care']);

  await tick('repair');
  await press('Assign');
  await screen.findByRole('alert');
  answers['POST product/references'] = ({ references }: { references: object[] }) => {
    answers[LIST] = [{ ...pump, productReferences: references }];
    return {};
  };
  await press('Assign');
  await reopen();
  expect(ticked()).toEqual(['care', 'repair']);
  expect(sent['POST product/references']).toEqual({
    type: 'instruction',
    id: 'Pump',
    references: [{ id: 'P', sections: ['care', 'repair'] }],
  });
});

it('links and unlinks what somebody has ticked, and leaves what a colleague has linked meanwhile', async () => {
  const sections = ['care', 'repair', 'parts'].map((id) => ({ id, name: { en: id } }));
  const linked = (...ids: string[]) => [{ ...pump, productReferences: [{ id: 'P', sections: ids }] }];
  const answers: Record<string, unknown> = {
    [LIST]: linked('care'),
    'GET product/': [{ _id: 'P', name: { en: 'Press' }, sections }],
    'POST product/references': {},
  };
  const { sent } = await showScreen(<InstructionList />, answers);
  await screen.findByText('Pump');
  answers[LIST] = linked('care', 'repair');
  await choose('Reference');
  await press(/^Press/);
  const ticked = screen.getAllByRole<HTMLInputElement>('checkbox').map(({ checked }) => checked);
  expect(ticked).toEqual([true, true, false]);
  fireEvent.click(screen.getByRole('checkbox', { name: 'repair' }));
  answers[LIST] = linked('care', 'repair', 'parts');
  await press('Assign');
  await waitFor(() =>
    expect(sent['POST product/references']).toMatchObject({
      references: [{ id: 'P', sections: ['care', 'parts'] }],
    }),
  );
});

it('names the trainings that would lose a deleted instruction', async () => {
  const courses = [
    { title: { en: 'Basics' }, isOnlyLesson: false },
    { title: { en: 'Fans' }, isOnlyLesson: true },
  ];
  await showScreen(<InstructionList />, {
    [LIST]: [pump],
    'POST instructions/checkTrainingProgress/Pump': { inProgress: false, courses },
  });
  await choose('Delete');
  await screen.findByText(/cannot be undone.*contain it: Basics, Fans.*left empty.*: Fans$/s);
});

it('shows glasses numbered start buttons and nothing else', async () => {
  const long = anInstruction('x'.repeat(31), { date: '2020-01-01' });
  const odd = { ...pump, _id: 'Pump/7Q' };
  const { widgets } = await showScreen(<InstructionList />, { [LIST]: [long, odd] }, { isVuzix: true });
  await screen.findByText(`${'x'.repeat(30)}...`);
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(['Start1', 'Start2']);
  await press('Start 1');
  expect(widgets.router.path.get()).toBe('/instructions/run/Pump%2F7Q');
});
