// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, describe, expect, test, vi } from 'vitest';

import type { CustomField } from '../../../protocol/customFields.ts';
import type { Machine } from '../../../protocol/machines.ts';
import type { Skill } from '../../../protocol/skills.ts';
import type { HookRecord } from '../../../protocol/webhooks.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { testShell } from '../../testing.tsx';
import EditEventapi from '../webhooks/EditEventapi.tsx';
import { joinHooks, newHook } from '../webhooks/rules.ts';
import CustomFieldsDialog from './fields/CustomFieldsDialog.tsx';
import { joinFields } from './fields/rules.ts';
import MachineDialog from './machines/MachineDialog.tsx';
import { draftOf, joinDrafts } from './machines/machineDraft.ts';
import MachineTypesDialog from './machines/MachineTypesDialog.tsx';
import SkillDialog from './skills/SkillDialog.tsx';

vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

afterEach(cleanup);

const ends = { close: vi.fn(), cancel: vi.fn() } satisfies Partial<DialogProps>;

test.each([
  ['skill', 'customField/', true, <SkillDialog key="" locals={{ teams: [] }} {...ends} />],
  ['machine type', 'machineTypes', false, <MachineTypesDialog key="" locals={{}} {...ends} />],
])('a new %s is made once, though its answer gets lost', async (_, path, staysDead, dialog) => {
  const list: object[] = [{ _id: 'old', name: 'Presses' }];
  const lost = new RequestError(0);
  let isDead = false;
  const { requests, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/newCustomFields': [],
      [`GET /api/${path}`]: () => (isDead ? lost : [...list]),
      [`POST /api/${path}`]: () => {
        list.push({ _id: 'new', name: 'Presses' });
        isDead = staysDead;
        return lost;
      },
    },
  });
  ends.close.mockClear();
  show(dialog);
  await act(settle);
  for (const field of screen.getAllByRole('textbox', { name: /name|description/ }))
    fireEvent.change(field, { target: { value: 'Presses' } });
  const save = () =>
    act(async () => {
      fireEvent.click(screen.getByRole('button', { name: /save|create/ }));
      await settle();
    });

  await save();
  expect(ends.close).toHaveBeenCalledTimes(staysDead ? 0 : 1);
  isDead = false;
  if (staysDead) await save();
  expect(ends.close).toHaveBeenCalledOnce();
  const writes = requests.flatMap(({ call }) => (call.startsWith('GET') ? [] : call));
  expect(writes).toEqual([`POST /api/${path}`, ...(staysDead ? [`PUT /api/${path}new`] : [])]);
});

test('a new record that somebody goes on writing after the line was lost with it is made once, and then changed', async () => {
  const list: object[] = [];
  const { answers, requests, shell, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/customField/': () => [...list],
      'POST /api/customField/': () => {
        shell.app.trigger('disconnect');
        return new RequestError(0);
      },
    },
  });
  ends.close.mockClear();
  show(<SkillDialog locals={{ teams: [] }} {...ends} />);
  await act(settle);
  const type = (value: string) =>
    fireEvent.change(screen.getByRole('textbox', { name: /text.name/ }), { target: { value } });
  type('Press');
  await act(async () => {
    fireEvent.click(screen.getByRole('button', { name: /create/ }));
    await settle();
  });
  type('Presses');
  answers['POST /api/customField/'] = () => {
    list.push({ _id: 'new', name: 'Press' });
    return {};
  };
  await act(async () => {
    shell.app.trigger('register');
    await settle();
  });
  const writes = requests.filter(({ call }) => !call.startsWith('GET'));
  expect(writes).toMatchObject([
    { call: 'POST /api/customField/', body: { name: 'Press' } },
    { call: 'POST /api/customField/', body: { name: 'Press' } },
    { call: 'PUT /api/customField/new', body: { name: 'Presses' } },
  ]);
  expect(ends.close).toHaveBeenCalledOnce();
});

const serial: CustomField = {
  _id: 'serial',
  type: 'text',
  required: false,
  name: { en: 'Serial number' },
  options: {},
  for: ['machines'],
};
const site: CustomField = { ...serial, _id: 'site', name: { en: 'Site' } };
const press = { _id: 'press', name: 'Press', description: 'It presses.', fields: ['serial', 'site'] };
const machine: Machine = {
  _id: 'one',
  name: 'Press 4',
  description: 'In hall 2.',
  type: press,
  teams: [{ _id: 'day', name: 'Day shift' }],
  fields: [
    { field: serial, value: 'A1' },
    { field: site, value: 'Hall 2' },
  ],
};
const skill: Skill = { _id: 'one', name: 'Presses', color: '1D5FA8', priority: 1, isGlobal: true };
const hook: HookRecord = {
  ...newHook,
  _id: 'one',
  hookComponent: 'call',
  hookType: 'ended',
  description: 'Ticket',
  url: 'https://example.com/',
};
const parameter = { isDynamic: false, source: '', key: 'id', value: '1', dataType: 'String' } as const;

/** Each with what a colleague makes of it, with what somebody then types, and with what must be stored in the end. */
const EDITORS: [string, string, { _id: string | 0 }, object, (listed: never) => ReactNode, RegExp, object][] =
  [
    [
      'machine',
      'machines/',
      machine,
      { teams: [], description: 'In hall 3.', fields: [machine.fields[0], { field: site, value: 'Hall 3' }] },
      (localMachine) => <MachineDialog locals={{ localMachine }} {...ends} />,
      /Serial number/,
      {
        description: 'In hall 3.',
        type: press,
        teams: [],
        fields: [
          { field: 'serial', value: 'Mine' },
          { field: 'site', value: 'Hall 3' },
        ],
      },
    ],
    [
      'machine type',
      'machineTypes',
      press,
      { description: 'It presses hard.', fields: ['site'] },
      (localMachineType) => <MachineTypesDialog locals={{ localMachineType }} {...ends} />,
      /machineType.name/,
      { name: 'Mine', description: 'It presses hard.', fields: ['site'] },
    ],
    [
      'field',
      'newCustomFields',
      serial,
      { required: true, name: { en: 'Serial number', de: 'Seriennummer' } },
      (localField) => <CustomFieldsDialog locals={{ localField }} {...ends} />,
      /fieldName/,
      { required: true, name: { en: 'Mine', de: 'Seriennummer' } },
    ],
    [
      'skill',
      'customField/',
      skill,
      {
        color: 'FFC107',
        isGlobal: false,
        team: ['day'],
        translations: [
          { lang: 'ge', name: 'Pressen' },
          { lang: 'fr', name: '' },
        ],
      },
      (data) => <SkillDialog locals={{ data, teams: [] }} {...ends} />,
      /frTrans/,
      {
        color: 'FFC107',
        team: ['day'],
        translations: expect.arrayContaining([
          { lang: 'ge', name: 'Pressen' },
          { lang: 'fr', name: 'Mine' },
        ]),
      },
    ],
    [
      'webhook',
      'hooks/',
      hook,
      { active: false, parameters: { ...hook.parameters, path: [{ ...parameter, example: '' }] } },
      (hook) => <EditEventapi locals={{ hook }} {...ends} />,
      /hookdescription/,
      { description: 'Mine', active: false, parameters: { path: [{ ...parameter, example: '' }] } },
    ],
  ];

/** What a colleague writes where somebody types "Mine". */
const THEIRS: Record<string, object> = {
  machine: { fields: [{ field: serial, value: 'Theirs' }, machine.fields[1]] },
  'machine type': { name: 'Theirs' },
  field: { name: { en: 'Theirs' } },
  skill: { translations: [{ lang: 'fr', name: 'Theirs' }] },
  webhook: { description: 'Theirs' },
};

describe.each(EDITORS)('the editor of a %s', (kind, path, listed, theirs, dialog, label, stored) => {
  const open = async (answer: unknown) => {
    const test = await testShell({
      user: { role: 'expert', hasAdminPrivileges: true },
      answers: {
        'GET /api/newCustomFields': [serial, site],
        'GET /api/newCustomFields/type/machines': [serial, site],
        'GET /api/machineTypes': [press],
        'GET /api/hookcomponents': [],
        [`GET /api/${path}`]: answer,
      },
    });
    ends.close.mockClear();
    const { unmount } = test.show(dialog(listed as never));
    const field = screen.getByRole<HTMLInputElement>('textbox', { name: label });
    const writes = () => test.requests.filter(({ call }) => call.startsWith('PUT'));
    const save = async () => {
      await act(async () => {
        fireEvent.click(screen.getByRole('button', { name: /save/ }));
        await settle();
      });
      return writes();
    };
    return { ...test, field, save, unmount, writes };
  };
  const put = `PUT /api/${path.replace(/\/$/, '')}/${listed._id}`;
  const type = (field: HTMLElement, value = 'Mine') => fireEvent.change(field, { target: { value } });

  test.each(['before it was opened', 'while it is open'])(
    'keeps what a colleague has changed %s',
    async (time) => {
      const now = { ...listed, ...theirs };
      const { answers, field, save } = await open(time.startsWith('before') ? [now] : [listed]);
      // Typed before the answer has come.
      type(field);
      await act(settle);
      expect(field.value).toBe('Mine');
      answers[`GET /api/${path}`] = time.startsWith('before') ? 500 : [now];
      expect(await save()).toMatchObject([{ body: stored }]);
      expect(ends.close).toHaveBeenCalledOnce();
    },
  );

  test('writes over what a colleague has saved in the same place only once that was told', async () => {
    const { answers, field, said, save } = await open([listed]);
    await act(settle);
    type(field);
    answers[`GET /api/${path}`] = [{ ...listed, ...THEIRS[kind] }];
    expect(await save()).toEqual([]);
    expect(said.mock.calls).toEqual([[{ text: 'general.label.savedMeanwhile', type: 'warn' }]]);
    expect(field.value).toBe('Mine');
    screen.getByText('general.label.savedVersion: Theirs');
    expect(JSON.stringify(await save())).toContain('Mine');
  });

  test('takes over what a colleague has changed before the next key is pressed', async () => {
    const { field, save } = await open([{ ...listed, ...theirs }]);
    // The answer has come, and the page is not drawn anew yet.
    for (let turn = 0; turn < 50; turn++) await Promise.resolve();
    type(field);
    expect(await save()).toMatchObject([{ body: stored }]);
  });

  test('saves nothing once it was closed while the server was still asked what it has', async () => {
    const { answers, field, save, unmount, writes } = await open([listed]);
    await act(settle);
    type(field);
    const { answer, arrive } = lateAnswer();
    answers[`GET /api/${path}`] = answer;
    await save();
    unmount();
    await act(async () => {
      arrive([listed]);
      await settle();
    });
    expect(writes()).toEqual([]);
  });

  test.each([
    ['is saved once that is back, with what was typed and what a colleague has changed meanwhile', 1],
    ['can be cancelled, and is not saved then', 0],
  ])('what was to be saved without a line %s', async (_, times) => {
    const { answers, field, said, save, shell, unmount, writes } = await open([listed]);
    await act(settle);
    type(field, 'Half');
    act(() => shell.app.trigger('disconnect'));
    answers[`GET /api/${path}`] = new RequestError(0);
    expect(await save()).toEqual([]);
    type(field);
    expect(screen.getByRole<HTMLButtonElement>('button', { name: /cancel/ }).disabled).toBe(false);
    if (times === 0) unmount();
    answers[`GET /api/${path}`] = [{ ...listed, ...theirs }];
    await act(async () => {
      shell.app.trigger('register');
      await settle();
    });
    expect(writes()).toMatchObject(times ? [{ body: stored }] : []);
    expect(said).not.toHaveBeenCalledWith(expect.objectContaining({ type: 'error' }));
    expect(ends.close).toHaveBeenCalledTimes(times);
  });

  test('what is typed over a lost line is saved, too, though the record was being asked for before', async () => {
    const { answers, field, save, shell, writes } = await open([listed]);
    await act(settle);
    type(field, 'Half');
    const { answer, arrive } = lateAnswer();
    answers[`GET /api/${path}`] = answer;
    await save();
    act(() => shell.app.trigger('disconnect'));
    type(field);
    act(() => shell.app.trigger('register'));
    await act(async () => {
      arrive([{ ...listed, ...theirs }]);
      await settle();
    });
    expect(writes()).toMatchObject([{ body: stored }]);
  });

  test('what is typed after the line was lost with a save is saved, too', async () => {
    const { answers, field, save, shell, writes } = await open([listed]);
    await act(settle);
    type(field, 'Half');
    answers[put] = () => {
      shell.app.trigger('disconnect');
      return new RequestError(0);
    };
    await save();
    type(field);
    answers[put] = {};
    await act(async () => {
      shell.app.trigger('register');
      await settle();
    });
    expect(JSON.stringify(writes().at(-1)?.body)).toContain('Mine');
    expect(ends.close).toHaveBeenCalledOnce();
  });

  test('is cancelled without an error when the line was lost with what was to be saved', async () => {
    const { answers, field, said, save, shell, unmount, writes } = await open([listed]);
    await act(settle);
    type(field);
    answers[put] = () => {
      shell.app.trigger('disconnect');
      return new RequestError(0);
    };
    await save();
    unmount();
    await act(async () => {
      shell.app.trigger('register');
      await settle();
    });
    expect(writes()).toHaveLength(1);
    expect(said).not.toHaveBeenCalledWith(expect.objectContaining({ type: 'error' }));
  });

  test('does not save what was given up, though an earlier save still ended well', async () => {
    const { answers, field, save, shell, unmount, writes } = await open([listed]);
    const { answer, arrive } = lateAnswer();
    answers[put] = answer;
    await act(settle);
    type(field, 'Half');
    await save();
    act(() => shell.app.trigger('disconnect'));
    type(field);
    unmount();
    await act(async () => {
      arrive({});
      shell.app.trigger('register');
      await settle();
    });
    expect(writes()).toHaveLength(1);
  });

  test('takes nothing while it is saved, which would be gone with it, and goes on after a failure', async () => {
    const { answers, field, save } = await open([listed]);
    const { answer, arrive } = lateAnswer();
    answers[put] = answer;
    await act(settle);
    type(field);
    await save();
    fireEvent.change(field, { target: { value: 'Later' } });
    expect(field.value).toBe('Mine');
    await act(async () => arrive(500));
    fireEvent.change(field, { target: { value: 'Later' } });
    expect(field.value).toBe('Later');
  });

  test('is not called failed when the server has it though its answer got lost', async () => {
    const { answers, field, said, save, writes } = await open([listed]);
    await act(settle);
    const mine = { fields: [{ field: serial, value: 'Mine' }, machine.fields[1]] };
    answers[put] = () => {
      answers[`GET /api/${path}`] = [
        { ...listed, ...(listed === machine ? mine : (writes()[0]?.body as object)) },
      ];
      return new RequestError(0);
    };
    type(field);
    await save();
    expect(said).not.toHaveBeenCalledWith(expect.objectContaining({ type: 'error' }));
    expect(ends.close).toHaveBeenCalledOnce();
  });

  test('is called failed, and not unknown, when the server has not got it', async () => {
    const { answers, field, said, save } = await open([listed]);
    await act(settle);
    answers[put] = new RequestError(0);
    type(field);
    expect(await save()).toHaveLength(1);
    expect(said.mock.calls).toEqual([[{ text: 'general.label.errorWhileSaving', type: 'error' }]]);
  });

  test('is not called saved when the server still has what an earlier try has stored', async () => {
    const { answers, field, save } = await open([listed]);
    await act(settle);
    const before = field.value;
    const lost = new RequestError(0);
    answers[put] = answers[`GET /api/${path}`] = lost;
    type(field);
    const [first] = await save();
    fireEvent.change(field, { target: { value: before } });
    const mine = { fields: [{ field: serial, value: 'Mine' }, machine.fields[1]] };
    answers[put] = () => {
      // The line is back, too late for the second try.
      answers[`GET /api/${path}`] = [{ ...listed, ...(listed === machine ? mine : (first?.body as object)) }];
      return lost;
    };
    await save();
    expect(ends.close).not.toHaveBeenCalled();
  });

  test('tells whoever has lost the right meanwhile that another try is no help', async () => {
    const { answers, field, said, save } = await open([listed]);
    await act(settle);
    answers[put] = 403;
    type(field);
    await save();
    expect(said.mock.calls).toEqual([[{ text: 'general.label.error.forbidden', type: 'error' }]]);
    expect(field.value).toBe('Mine');
  });

  test.each([
    ['', 0],
    [', though a further try has reached nothing', 1],
  ])('takes back what an unanswered save has stored%s', async (_, furtherTries) => {
    const { answers, field, save } = await open([listed]);
    await act(settle);
    const before = field.value;
    answers[put] = new RequestError(0);
    type(field);
    const [lost] = await save();
    const mine = { fields: [{ field: serial, value: 'Mine' }, machine.fields[1]] };
    fireEvent.change(field, { target: { value: before } });
    answers[`GET /api/${path}`] = new RequestError(0);
    for (let tries = 0; tries < furtherTries; tries++) await save();
    answers[`GET /api/${path}`] = [{ ...listed, ...(listed === machine ? mine : (lost?.body as object)) }];
    await save();
    expect(field.value).toBe(before);
  });

  test('says that the record was deleted, and keeps what was typed', async () => {
    const { field, said, save } = await open([]);
    type(field);
    await act(settle);
    const notice = { text: 'general.label.deletedMeanwhile', type: 'error' };
    expect(said.mock.calls).toEqual([[notice]]);
    expect(await save()).toEqual([]);
    expect(said.mock.calls).toEqual([[notice], [notice]]);
    expect([field.value, ends.close.mock.calls.length]).toEqual(['Mine', 0]);
  });
});

test('a field that is chosen for a machine type is saved with it, also without "Add field"', async () => {
  const type = { ...press, fields: ['serial'] };
  const { requests, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/newCustomFields': [serial, site], 'GET /api/machineTypes': [type] },
  });
  show(<MachineTypesDialog locals={{ localMachineType: type }} {...ends} />);
  await act(settle);
  const choice = screen.getByRole('combobox').parentElement!.querySelector('input')!;
  fireEvent.change(choice, { target: { value: 'site' } });
  await act(async () => {
    fireEvent.click(screen.getByRole('button', { name: /save/ }));
    await settle();
  });
  expect(requests.at(-1)?.body).toMatchObject({ fields: ['serial', 'site'] });
});

test('a field that gets another type keeps its names and what it belongs to', async () => {
  const { requests, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/newCustomFields': [serial] },
  });
  show(<CustomFieldsDialog locals={{ localField: serial }} {...ends} />);
  await act(settle);
  fireEvent.mouseDown(screen.getAllByRole('combobox')[0]!);
  fireEvent.click(screen.getByRole('option', { name: /type\.number/ }));
  await act(async () => {
    fireEvent.click(screen.getByRole('button', { name: /save/ }));
    await settle();
  });
  const { _id, name, for: relations } = serial;
  expect(requests.at(-1)?.body).toMatchObject({ _id, type: 'number', name, for: relations });
});

test('the type that a colleague has chosen meanwhile is named, though it was made after the editor was opened', async () => {
  const belt = { ...press, _id: 'belt', name: 'Belt', fields: [] };
  const { answers, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/newCustomFields/type/machines': [serial, site],
      'GET /api/machineTypes': [press, belt],
      'GET /api/machines/': [machine],
    },
  });
  show(<MachineDialog locals={{ localMachine: machine }} {...ends} />);
  await act(settle);
  fireEvent.mouseDown(screen.getByRole('combobox'));
  fireEvent.click(screen.getByRole('option', { name: /Belt/ }));
  answers['GET /api/machines/'] = [{ ...machine, type: { ...press, _id: 'robot', name: 'Robot' } }];
  await act(async () => {
    fireEvent.click(screen.getByRole('button', { name: /save/ }));
    await settle();
  });
  screen.getByText('general.label.savedVersion: Robot');
});

test('a machine that gets another type keeps what both ask for', async () => {
  const belt = { ...press, _id: 'belt', name: 'Belt', fields: ['serial'] };
  const { requests, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/newCustomFields/type/machines': [serial, site],
      'GET /api/machineTypes': [press, belt],
      'GET /api/machines/': [machine],
    },
  });
  show(<MachineDialog locals={{ localMachine: machine }} {...ends} />);
  await act(settle);
  fireEvent.mouseDown(screen.getByRole('combobox'));
  fireEvent.click(screen.getByRole('option', { name: /Belt/ }));
  await act(async () => {
    fireEvent.click(screen.getByRole('button', { name: /save/ }));
    await settle();
  });
  expect(requests.at(-1)?.body).toMatchObject({ type: 'belt', fields: [{ field: 'serial', value: 'A1' }] });
});

test('a machine is not saved without a value that a colleague requires meanwhile', async () => {
  const listed = { ...machine, fields: [{ field: site, value: null }] };
  const { answers, requests, said, show } = await testShell({
    answers: {
      'GET /api/machines/': [listed],
      'GET /api/machineTypes': [press],
      'GET /api/newCustomFields/type/machines': [site],
    },
  });
  show(<MachineDialog locals={{ localMachine: listed }} {...ends} />);
  await act(settle);
  const now = { ...listed, fields: [{ field: { ...site, required: true }, value: null }] };
  answers['GET /api/machines/'] = [now];
  await act(async () => {
    fireEvent.click(screen.getByRole('button', { name: /save/ }));
    await settle();
  });
  expect(screen.getByRole('textbox', { name: /Site/ }).getAttribute('aria-invalid')).toBe('true');
  expect(said.mock.calls).toEqual([[{ text: 'general.label.errorFillRequiredFields', type: 'error' }]]);
  expect(requests.filter(({ call }) => call.startsWith('PUT'))).toEqual([]);
});

const draft = draftOf(machine);
const belt = { ...draft, type: 'belt', fields: [{ field: serial, value: null }] };
const moved = { ...draft, fields: [draft.fields[0], { field: site, value: 'Hall 3' }] };
const count: CustomField = { ...serial, type: 'number', options: { minValue: 1 } };
const moment: CustomField = { ...serial, type: 'date', options: { minValue: '2026-01-01' } };
const atLeastFive: CustomField = { ...count, options: { minValue: 5 } };
const created = { ...hook, hookComponent: 'user', hookType: 'created' };
const started = { ...hook, hookType: 'started' };

test.each<[string, (...drafts: never[]) => object, object[]]>([
  ['the values of a machine', joinDrafts, [draft, belt, moved]],
  ['the bounds of a field', joinFields, [count, moment, atLeastFive]],
  ['the event of a webhook', joinHooks, [hook, created, started]],
])('%s follow whoever has changed what they depend on', (_, join, drafts) => {
  const [before, changed, other] = drafts as never[];
  const both = [join(before!, changed!, other!), join(before!, other!, changed!)];
  expect(both).toMatchObject([changed, changed]);
});

test('the bounds that two people set of a field both count', () => {
  const upTo = { ...count, options: { minValue: 1, maxValue: 9 } };
  expect(joinFields(count, atLeastFive, upTo).options).toEqual({ minValue: 5, maxValue: 9 });
});
