// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import type { Host } from '../../core/host/host.ts';
import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import en from '../../texts/en.json';
import EventApi from './EventApi.tsx';
import { draftOf, newHook, problemsOf, type EditedParameter, type ListName } from './rules.ts';

afterEach(cleanup);

const COMPONENTS = [
  { name: 'call', hookTypes: ['started', 'ended'], hookParameter: { name: 'callID', example: 'c1' } },
  { name: 'user', hookTypes: ['created'], hookParameter: { name: 'userID', example: 'u1' } },
];
const STORED = {
  ...newHook,
  _id: 'h1',
  hookComponent: 'call',
  hookType: 'ended',
  description: 'Ticket',
  url: 'https://example.com/',
};

async function openList(answers: Record<string, unknown> = {}, host: Partial<Host> = {}) {
  const test = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    tables: { en },
    host,
    answers: {
      'GET /api/hooks/': [STORED],
      'GET /api/hookcomponents': COMPONENTS,
      'GET /api/hookcomponents/call': COMPONENTS[0],
      ...answers,
    },
  });
  test.show(
    <>
      <EventApi />
      <DialogHost />
    </>,
  );
  const writes = () => test.requests.filter(({ call }) => !call.startsWith('GET'));
  return { ...test, writes };
}

const press = async (name: string | RegExp, role = 'button') => {
  const control = await screen.findByRole(role, { name }, { timeout: 10_000 });
  await act(async () => {
    fireEvent.click(control);
    await settle();
  });
};

test('a switch that the server refuses goes back and says so', async () => {
  const { said, writes } = await openList({ 'PUT /api/hooks/h1': 500 });
  await press('Active: Ticket', 'checkbox');
  expect(writes().map(({ body }) => body)).toEqual([{ ...STORED, active: false }]);
  expect(screen.getByRole<HTMLInputElement>('checkbox').checked).toBe(true);
  expect(said).toHaveBeenCalledWith({ text: 'general.label.errorWhileSaving', type: 'error' });
});

test('a switch whose answer got lost is not called failed when the server has it', async () => {
  const { answers, said } = await openList({
    'PUT /api/hooks/h1': () => {
      answers['GET /api/hooks/'] = [{ ...STORED, active: false }];
      return new RequestError(0);
    },
  });
  await press('Active: Ticket', 'checkbox');
  expect(screen.getByRole<HTMLInputElement>('checkbox').checked).toBe(false);
  expect(said).not.toHaveBeenCalled();
});

test('a deletion whose answer got lost is not called failed', async () => {
  const { answers, said } = await openList({
    'DELETE /api/hooks/h1': () => {
      answers['GET /api/hooks/'] = [];
      answers['DELETE /api/hooks/h1'] = 404;
      return new RequestError(0);
    },
  });
  await press(/Ticket/);
  await press('Delete');
  await screen.findByText('Delete this webhook?', {}, { timeout: 10_000 });
  await act(async () => {
    fireEvent.click(screen.getAllByRole('button', { name: 'Delete' }).at(-1)!);
    await settle();
  });
  await screen.findByText('There are no webhooks yet.');
  expect(said).not.toHaveBeenCalled();
});

test('a switch turns nothing else back that somebody has edited since the list was loaded', async () => {
  const { answers, writes } = await openList({ 'PUT /api/hooks/h1': {} });
  await screen.findByRole('checkbox');
  const edited = { ...STORED, url: 'https://example.com/new' };
  answers['GET /api/hooks/'] = [edited];
  await press('Active: Ticket', 'checkbox');
  expect(writes()).toMatchObject([{ body: { ...edited, active: false } }]);
});

test('another component brings its own event, and the editor sends no marks of its own', async () => {
  const { writes } = await openList();
  await press(/Ticket/);
  const component = await screen.findByLabelText('Component *', {}, { timeout: 10_000 });
  await screen.findByRole('option', { name: 'user' }, { timeout: 10_000 });
  fireEvent.change(component, { target: { value: 'user' } });
  await press('Add a header');
  await press('Save');
  await screen.findByText('Please complete the marked values.', {}, { timeout: 10_000 });
  expect(writes()).toEqual([]);
  await press('OK');

  fireEvent.change(screen.getByLabelText(/Name of the header/), { target: { value: 'X-From' } });
  fireEvent.change(screen.getByLabelText(/^Value/), { target: { value: 'us' } });
  await press('Save');
  const header = [
    {
      isDynamic: false,
      source: '',
      key: '',
      value: 'us',
      dataType: 'String',
      example: 'example',
      headerKey: 'X-From',
    },
  ];
  expect(writes()).toMatchObject([
    {
      call: 'PUT /api/hooks/h1',
      body: { hookComponent: 'user', hookType: 'created', parameters: { header, path: [], body: [] } },
    },
  ]);
  expect(JSON.stringify(writes()[0]!.body)).not.toContain('editing');
});

const HEADER = { isDynamic: false, source: '', key: 'X-From', value: 'us', dataType: 'String', example: '' };
const WITH_HEADER = { ...STORED, parameters: { ...STORED.parameters, header: [HEADER] } };

test('a value that was opened is no change: the editor closes without a question', async () => {
  const { shell } = await openList({ 'GET /api/hooks/': [WITH_HEADER] });
  await press(/Ticket/);
  await press(/us/);
  await screen.findByLabelText(/^Value \*/);
  await press('general.button.close');
  expect(shell.dialogs.open.get()).toEqual([]);
});

test('a save whose answer got lost while a value is open is not called failed', async () => {
  const { answers, said } = await openList({
    'GET /api/hooks/': [WITH_HEADER],
    'PUT /api/hooks/h1': () => {
      answers['GET /api/hooks/'] = [{ ...WITH_HEADER, description: 'Order' }];
      return new RequestError(0);
    },
  });
  await press(/Ticket/);
  await press(/us/);
  fireEvent.change(screen.getByLabelText(/^Description/), { target: { value: 'Order' } });
  await press('Save');
  await screen.findByRole('checkbox', { name: 'Active: Order' });
  expect(said).not.toHaveBeenCalled();
});

test('a new webhook has the event that its form shows, though that came after everything was typed', async () => {
  const { answer, arrive } = lateAnswer();
  const { writes } = await openList({ 'GET /api/hookcomponents': answer, 'POST /api/hooks/': {} });
  await press('Add');
  const type = (label: RegExp, value: string) =>
    fireEvent.change(screen.getByLabelText(label), { target: { value } });
  await screen.findByLabelText(/^Description/, {}, { timeout: 10_000 });
  type(/^Description/, 'Ticket');
  type(/^Address/, 'https://example.com/');
  await press('Save');
  expect(writes()).toEqual([]);
  await act(async () => {
    arrive(COMPONENTS);
    await settle();
  });
  await press('Save');
  expect(writes()).toMatchObject([{ body: { hookComponent: 'call', hookType: 'started' } }]);
});

test('the example link leaves a phone app by the host, whose own windows know no such address', async () => {
  const openOutside = vi.fn<NonNullable<Host['openOutside']>>();
  await openList({}, { openOutside });
  await press(/Ticket/);
  await press('Run');
  expect(openOutside).toHaveBeenCalledWith(expect.stringMatching(/^noxa:/), '_system', '');
});

test('a browser, which opens no link with a blank, says what to fill in', async () => {
  const { shell } = await openList();
  vi.spyOn(window, 'open').mockImplementation((address) => (new URL(address!), null));
  await press(/Ticket/);
  await press('Run');
  expect(shell.toast.current.get()?.text).toBe('dialog.eventapi.edit.text.preview.open');
});

const problemsWith = (list: ListName, entry: Partial<EditedParameter>) => {
  const blank = {
    isDynamic: false,
    source: '',
    key: '',
    value: '',
    dataType: 'String',
    example: '',
  } as const;
  return problemsOf(
    draftOf({ ...STORED, parameters: { ...STORED.parameters, [list]: [{ ...blank, ...entry }] } }),
  );
};

test.each<[ListName, Partial<EditedParameter>, boolean]>([
  ['header', { value: 'a', headerKey: 'X' }, true],
  ['header', { value: 'a', key: 'X' }, true],
  ['header', { headerKey: 'X' }, false],
  ['header', { isDynamic: true, key: 'id', source: 'call' }, true],
  ['path', { key: 'id' }, false],
  ['path', { key: 'id', value: 'a' }, true],
  ['body', {}, true],
  ['body', { isDynamic: true, key: 'id' }, false],
])('a value in the %s with %j is complete: %s', (list, entry, isValid) => {
  expect(problemsWith(list, entry)).toEqual(isValid ? [] : ['parameters']);
});
