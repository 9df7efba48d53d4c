// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import type { SsoChanges, SsoRecord } from '../../../protocol/singleSignOn.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import en from '../../texts/en.json';
import AdminSso from './AdminSso.tsx';
import { EMAIL_FORMAT, faultOf, newSSO, selectChanged, switchChanged, validateNewSSO } from './rules.ts';

vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

afterEach(cleanup);

const BLANK = newSSO('https://server.example');
const COMPANY: SsoRecord = {
  ...BLANK,
  _id: 'a',
  type: 'saml',
  metadata: { ...BLANK.metadata, name: 'company', readableName: 'Company' },
};

async function openList(ssos: SsoRecord[], answers: Record<string, unknown> = {}) {
  const test = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    tables: { en },
    answers: { 'GET /api/sso': ssos, ...answers },
  });
  test.show(<AdminSso />);
  const writes = () => test.requests.filter(({ call }) => !call.startsWith('GET'));
  return { ...test, writes };
}

const press = async (name: string | RegExp) => {
  const control = await screen.findByRole('button', { name });
  await act(async () => {
    fireEvent.click(control);
    await settle();
  });
};

const typeAddress = (value: string) =>
  fireEvent.change(screen.getByLabelText('IDP Metadata (URL):'), { target: { value } });

test('an expired provider is switched off by one try, however often the server lists it as active', async () => {
  const expired = { ...COMPANY, metadata: { ...COMPANY.metadata, ownCertValid: 1 } };
  const { writes } = await openList([expired]);
  await screen.findByText('Our certificate has expired.');
  expect(screen.getByText('Switched off')).toBeTruthy();
  expect(writes()).toMatchObject([{ call: 'PUT /api/sso/a', body: { active: false } }]);
});

test('a refused save keeps the form with the typed secret, and only changes are sent', async () => {
  const oidc: SsoRecord = { ...COMPANY, type: 'oidc' };
  const { answers, said, writes } = await openList([oidc], { 'PUT /api/sso/a': 500 });
  await press('Edit the provider: company');
  fireEvent.change(screen.getByLabelText('Secret ID: *'), { target: { value: 'hidden' } });
  await press('Save');
  expect(said).toHaveBeenLastCalledWith({ text: 'admin.sso.error.saveSSO', type: 'error' });
  expect(screen.getByLabelText<HTMLInputElement>('Secret ID: *').value).toBe('hidden');

  answers['PUT /api/sso/a'] = {};
  await press('Save');
  const sso = { metadata: { oidcSecretId: 'hidden' } };
  expect(writes().map(({ body }) => body)).toEqual([{ sso }, { sso }]);
  await waitFor(() => expect(screen.queryByLabelText('Secret ID: *')).toBeNull());
});

test('a change whose answer got lost is saved when the server has what came with it, but for the secret', async () => {
  const oidc: SsoRecord = { ...COMPANY, type: 'oidc' };
  const { answers, said } = await openList([oidc], {
    'PUT /api/sso/a'() {
      answers['GET /api/sso'] = [{ ...oidc, metadata: { ...oidc.metadata, readableName: 'Partner' } }];
      return new RequestError(0);
    },
  });
  await press('Edit the provider: company');
  fireEvent.change(screen.getByLabelText('Loginname: *'), { target: { value: 'Partner' } });
  fireEvent.change(screen.getByLabelText('Secret ID: *'), { target: { value: 'hidden' } });
  await press('Save');
  expect(said.mock.calls).toMatchObject([[{ text: 'admin.sso.confirm.updatedSSO' }]]);
});

test('a blank that nobody sees is neither a value nor a part of one', async () => {
  const { answers, writes } = await openList([COMPANY], { 'PUT /api/sso/a': {} });
  await press('Edit the provider: company');
  const type = (value: string) =>
    fireEvent.change(screen.getByLabelText('Loginname: *'), { target: { value } });
  type(' ');
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Save' }).disabled).toBe(true);
  type(' Our partner ');
  answers['GET /api/sso'] = [COMPANY];
  await press('Save');
  expect(writes().map(({ body }) => body)).toEqual([{ sso: { metadata: { readableName: 'Our partner' } } }]);
});

test('whoever has lost the right reads so in the list, after a deletion and after a save', async () => {
  const told = { text: 'general.label.error.forbidden', type: 'error' };
  const refused = { 'DELETE /api/sso/a': 403, 'PUT /api/sso/a': 403 };
  const { said, shell } = await openList([COMPANY], refused);
  vi.spyOn(shell.dialogs, 'show').mockResolvedValue(undefined);
  await press(/^Delete the provider/);
  expect(said.mock.calls).toEqual([[told]]);
  await press('Edit the provider: company');
  fireEvent.click(screen.getByRole('switch', { name: 'Active:' }));
  await press('Save');
  expect(said.mock.calls).toEqual([[told], [told]]);
  cleanup();
  await openList([], { 'GET /api/sso': 403 });
  await screen.findByText('Only administrators may do this.');
  expect(screen.queryByRole('button', { name: 'Try again' })).toBeNull();
});

test('the form takes nothing while it is saved, which would be gone with it', async () => {
  const { answer, arrive } = lateAnswer();
  const { answers } = await openList([COMPANY], { 'PUT /api/sso/a': answer });
  await press('Edit the provider: company');
  const name = screen.getByLabelText<HTMLInputElement>('Loginname: *');
  const active = screen.getByRole('switch', { name: 'Active:' });
  const type = (value: string) => fireEvent.change(name, { target: { value } });
  type('Partner');
  await press('Save');
  type('Later');
  fireEvent.click(active);
  expect([name.value, active.getAttribute('aria-checked')]).toEqual(['Partner', 'true']);
  await act(async () => arrive(500));
  type('Later');
  expect(name.value).toBe('Later');
  // It closes with the list that has the change.
  const list = lateAnswer();
  answers['PUT /api/sso/a'] = () => {
    answers['GET /api/sso'] = list.answer;
    return {};
  };
  await press('Save');
  type('Too late');
  expect(name.value).toBe('Later');
  await act(async () => list.arrive([COMPANY]));
  await screen.findByRole('button', { name: 'Add a provider' });
});

test.each([
  ['Partners', [{ sso: { metadata: { readableName: 'Partners' } } }]],
  ['', []],
])('what is typed while the save waits for the line counts: "%s"', async (typed, saved) => {
  const { shell, writes } = await openList([COMPANY], { 'PUT /api/sso/a': {} });
  await press('Edit the provider: company');
  const type = (value: string) =>
    fireEvent.change(screen.getByLabelText('Loginname: *'), { target: { value } });
  type('Half');
  act(() => shell.app.trigger('disconnect'));
  await press('Save');
  type(typed);
  await act(async () => {
    shell.app.trigger('register');
    await settle();
  });
  expect(writes().map(({ body }) => body)).toEqual(saved);
});

test('a new provider that somebody goes on writing after the line was lost with it is made once, and then changed', async () => {
  const { answers, shell, writes } = await openList([], {
    'POST /api/sso'() {
      shell.app.trigger('disconnect');
      return new RequestError(0);
    },
    'PUT /api/sso/new': {},
  });
  await press('Add a provider');
  const type = (label: string, value: string) =>
    fireEvent.change(screen.getByLabelText(label), { target: { value } });
  type('Loginname: *', 'Half');
  for (const label of ['API-Name: *', 'Client ID: *', 'Secret ID: *']) type(label, 'partner');
  type('EntryPoint (URL): *', 'https://them.example/');
  await press('Create');
  type('Loginname: *', 'Partners');
  answers['POST /api/sso'] = () => {
    answers['GET /api/sso'] = [
      { ...COMPANY, _id: 'new', metadata: { ...COMPANY.metadata, name: 'partner' } },
    ];
    return {};
  };
  await act(async () => {
    shell.app.trigger('register');
    await settle();
  });
  await screen.findByRole('button', { name: 'Add a provider' });
  expect(writes().slice(1)).toMatchObject([
    { call: 'POST /api/sso', body: { metadata: { readableName: 'Half' } } },
    { call: 'PUT /api/sso/new', body: { sso: { metadata: { readableName: 'Partners' } } } },
  ]);
});

test('a save that was cancelled on a dead line leaves alone what is begun next', async () => {
  const { answer, arrive } = lateAnswer();
  const { shell, show } = await openList([COMPANY], { 'PUT /api/sso/a': answer });
  const name = () => screen.getByLabelText<HTMLInputElement>('Loginname: *');
  await press('Edit the provider: company');
  fireEvent.change(name(), { target: { value: 'Partner' } });
  await press('Save');
  act(() => shell.app.trigger('disconnect'));
  await press('Cancel');
  await press('Add a provider');
  fireEvent.change(name(), { target: { value: 'Guests' } });
  await act(async () => {
    arrive({});
    await settle();
  });
  cleanup();
  show(<AdminSso />);
  expect(name().value).toBe('Guests');
});

test('the form of a provider shows what a colleague has changed since the list was loaded', async () => {
  const { answers } = await openList([COMPANY]);
  const edit = await screen.findByRole('button', { name: 'Edit the provider: company' });
  answers['GET /api/sso'] = [{ ...COMPANY, metadata: { ...COMPANY.metadata, readableName: 'Partner' } }];
  fireEvent.click(edit);
  await screen.findByDisplayValue('Partner');
});

test('a provider that a colleague has deleted is gone from the list after "Cancel"', async () => {
  const { answers } = await openList([COMPANY]);
  await press('Edit the provider: company');
  answers['GET /api/sso'] = [];
  await press('Cancel');
  expect(screen.queryByRole('button', { name: 'Edit the provider: company' })).toBeNull();
});

test('a provider that somebody has begun is there after a look elsewhere, but for its secret', async () => {
  const { show } = await openList([COMPANY]);
  const valueOf = (label: string) => screen.getByLabelText<HTMLInputElement>(label).value;
  const type = (label: string, value: string) =>
    fireEvent.change(screen.getByLabelText(label), { target: { value } });
  await press('Add a provider');
  type('Loginname: *', 'Partner');
  type('Secret ID: *', 'hidden');
  cleanup();
  show(<AdminSso />);
  expect([valueOf('Loginname: *'), valueOf('Secret ID: *')]).toEqual(['Partner', '']);

  await press('Cancel');
  cleanup();
  show(<AdminSso />);
  await press('Edit the provider: company');
  expect(valueOf('Loginname: *')).toBe('Company');
});

test('what a document says fills the fields, and after a failure it can be fetched again', async () => {
  const replies: unknown[] = [{ error: 'No such page' }, { entity: 'them', publicCert: 'cert' }];
  const { said } = await openList([COMPANY], { 'POST /api/sso/metadata': () => replies.shift() });
  await press('Edit the provider: company');
  typeAddress('https://them.example/');
  await press('Fetch metadata from this address');
  expect(said).toHaveBeenLastCalledWith({ text: 'No such page', type: 'error' });
  await press('Fetch metadata from this address');
  expect(screen.getByLabelText<HTMLInputElement>('IDP Issuer: *').value).toBe('them');
  expect(screen.getByRole<HTMLButtonElement>('button', { name: /Fetch/ }).disabled).toBe(true);
});

test.each([
  ['an address that was meanwhile corrected', () => typeAddress('https://them.example/')],
  ['a provider that is being saved', () => press('Save')],
])('the document of %s fills nothing', async (_, go) => {
  let answer: (value: unknown) => void = () => {};
  const late = new Promise((resolve) => (answer = resolve));
  const { said } = await openList([COMPANY], {
    'POST /api/sso/metadata': () => late,
    'PUT /api/sso/a': lateAnswer().answer,
  });
  await press('Edit the provider: company');
  typeAddress('https://wrong.example/');
  await press('Fetch metadata from this address');
  await go();
  await act(async () => {
    answer({ entity: 'wrong' });
    await settle();
  });
  expect(screen.getByLabelText<HTMLInputElement>('IDP Issuer: *').value).toBe('');
  expect(said).not.toHaveBeenCalled();
});

test.each<[SsoChanges, boolean, Parameters<typeof switchChanged>[3], SsoChanges]>([
  [{}, true, 'active', {}],
  [{}, false, 'active', { active: false }],
  [{ active: false }, true, 'active', { active: true }],
  [{}, true, 'useFederation', { useFederation: true, isOwnEmail: false }],
  [{}, false, 'isOwnEmail', { isOwnEmail: false }],
])('with %j, the value %s for %s gives %j', (changes, value, field, next) => {
  expect(switchChanged(changes, value, COMPANY, field)).toEqual(next);
});

test('a choice that is taken back leaves no change', () => {
  const changed = selectChanged({}, 'other', COMPANY, 'options', 'identifierFormat');
  expect(changed).toEqual({ options: { identifierFormat: 'other' } });
  expect(selectChanged(changed, EMAIL_FORMAT, COMPANY, 'options', 'identifierFormat')).toEqual({});
});

test.each([
  [undefined, undefined],
  ['', 'views.login.error.required'],
  ['a b', 'admin.sso.error.onlyNumbersAndLetters'],
  ['company', 'admin.sso.error.duplicate'],
  ['other', undefined],
])('the name "%s" has the fault %s', (name, fault) => {
  const field = { group: 'metadata', field: 'name', isRequired: true, isUnique: true } as const;
  expect(faultOf(name === undefined ? {} : { metadata: { name } }, field, [COMPANY])).toBe(fault);
});

test.each<[SsoRecord['type'], SsoRecord['metadata'], boolean]>([
  ['oidc', { ...COMPANY.metadata, oidcClientId: 'a', oidcSecretId: 'b' }, true],
  ['oidc', COMPANY.metadata, false],
  ['saml', { ...COMPANY.metadata, entityID: 'a', publicIDPCert: 'b' }, true],
  ['saml', COMPANY.metadata, false],
  ['', { ...COMPANY.metadata, oidcClientId: 'a', oidcSecretId: 'b' }, false],
])('a new provider of type "%s" with %j can be made: %s', (type, metadata, isValid) => {
  const options = { ...COMPANY.options, entryPoint: 'https://them.example/' };
  expect(validateNewSSO({ ...COMPANY, type, metadata, options })).toBe(isValid);
});
