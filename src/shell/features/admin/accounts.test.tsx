// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import type { ListedUser, Team } from '../../../protocol/administration.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { settle } from '../../core/fakes.ts';
import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import en from '../../texts/en.json';
import AnnouncementAdmin from '../announcements/AnnouncementAdmin.tsx';
import Admin from './Admin.tsx';
import TeamEditor from './teams/TeamEditor.tsx';
import Teams from './teams/Teams.tsx';
import { judgeRefusal } from './users/refusal.ts';
import UserEditor from './users/UserEditor.tsx';
import { changeUser, draftOf, editedUserBody, newUserBody, type UserDraft } from './users/userForm.ts';
import Users from './users/Users.tsx';

vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

afterEach(cleanup);

const ERIK: ListedUser = {
  _id: 'erik',
  name: 'Erik',
  email: 'erik@example.com',
  role: 'expert',
  language: 'en',
  team: 'night',
  inactiveSince: '2024-01-01T00:00:00.000Z',
  inactiveReason: 'NOT_FOUND',
  customValues: [{ id: 'welding', value: ['MIG'] }],
  sso: [{ ssoID: 'hidden', value: 'erik.e' }],
};
const NIGHT: Team = {
  _id: 'night',
  name: 'Night shift',
  user: ['erik', 'ada'],
  apiUsers: ['robot'],
  features: [{ id: 'CHAT', isEnabled: true }],
};

const open = async (answers: Record<string, unknown>) => {
  const test = await testShell({
    user: { _id: 'ada', role: 'expert', hasAdminPrivileges: true },
    tables: { en },
    answers: { 'GET /api/teams': [NIGHT], 'GET /api/teams/': [NIGHT], 'GET /api/users': [ERIK], ...answers },
  });
  const writes = () => test.requests.filter(({ call }) => !call.startsWith('GET'));
  return { ...test, writes };
};

const press = async (name: string | RegExp) => {
  const control = await screen.findByRole('button', { name }, { timeout: 20_000 });
  await waitFor(() => expect((control as HTMLButtonElement).disabled).toBe(false));
  await act(async () => {
    fireEvent.click(control);
    await settle();
  });
};

const frame = () => ({ close: vi.fn(), cancel: vi.fn() });

test('a team keeps its members and features though neither could be loaded, and what others have changed meanwhile', async () => {
  const { answers, show, writes } = await open({
    'GET /api/teams/night': NIGHT,
    'GET /api/users/': 500,
    'GET /api/features/optional/night': 500,
    'PUT /api/teams/night': {},
  });
  const dialog = frame();
  show(<TeamEditor locals={{ mode: 'edit', teamId: 'night' }} {...dialog} />);
  await screen.findByRole('button', { name: 'Save' });
  const now = { ...NIGHT, name: 'Nights', user: [...NIGHT.user, 'nina'] };
  answers['GET /api/teams/night'] = now;
  await press('Save');
  expect(writes()).toEqual([
    expect.objectContaining({ body: { ...now, allowHololens: false }, call: 'PUT /api/teams/night' }),
  ]);
  expect(dialog.close).toHaveBeenCalled();
});

test('a feature that a colleague has switched off for a team meanwhile stays off', async () => {
  const { answers, show, writes } = await open({
    'GET /api/teams/night': NIGHT,
    'GET /api/users/': [ERIK],
    'GET /api/features/optional/night': { CHAT: { isEnabled: true }, SSO: { isEnabled: false } },
    'PUT /api/teams/night': {},
  });
  show(<TeamEditor locals={{ mode: 'edit', teamId: 'night' }} {...frame()} />);
  fireEvent.click(await screen.findByRole('tab', { name: 'Features' }));
  fireEvent.click(await screen.findByRole('switch', { name: /single sign-on|sso/i }));
  answers['GET /api/features/optional/night'] = { CHAT: { isEnabled: false }, SSO: { isEnabled: false } };
  await press('Save');
  const features = [
    { id: 'CHAT', isEnabled: false },
    { id: 'SSO', isEnabled: true },
  ];
  expect(writes()).toMatchObject([{ body: { features } }]);
});

test('whoever has become an administrator leaves a team with its next save', async () => {
  const ada: ListedUser = { ...ERIK, _id: 'ada', role: 'admin' };
  const { show, writes } = await open({ 'GET /api/teams/night': NIGHT, 'GET /api/users/': [ERIK, ada] });
  show(<TeamEditor locals={{ mode: 'edit', teamId: 'night' }} {...frame()} />);
  await press('Save');
  expect(writes()).toMatchObject([{ body: { user: ['erik'], apiUsers: ['robot'] } }]);
});

test('a team keeps its name when a page comes in place of what the server has', async () => {
  const { answers, show, writes } = await open({ 'GET /api/teams/night': NIGHT, 'GET /api/users/': [ERIK] });
  show(<TeamEditor locals={{ mode: 'edit', teamId: 'night' }} {...frame()} />);
  await screen.findByRole('button', { name: 'Save' });
  const pages = ['<html>Sign in to the hotspot</html>'];
  answers['GET /api/teams/night'] = () => pages.pop() ?? NIGHT;
  await press('Save');
  expect(writes()).toMatchObject([{ body: { name: 'Night shift' } }]);
});

test('a list stays while nobody answers, and is asked for again once the line is back; a refusal shows', async () => {
  const { answers, shell, show } = await open({ 'DELETE /api/teams/night': {}, 'GET /api/users/': [] });
  vi.spyOn(shell.dialogs, 'show').mockResolvedValue(undefined);
  show(<Teams />);
  await screen.findByText('Night shift');
  const answer = (teams: unknown) =>
    Object.assign(answers, { 'GET /api/teams': teams, 'GET /api/teams/': teams });
  answer(new RequestError(0));
  await press('Delete: Night shift');
  await screen.findByText('Night shift');
  answer([{ ...NIGHT, name: 'Day shift' }]);
  act(() => shell.app.trigger('register'));
  await screen.findByText('Day shift');
  answer(403);
  await press('Delete: Day shift');
  await screen.findByText('Only administrators may do this.');
});

test('a team that somebody else has deleted meanwhile is called so, and not to be tried again', async () => {
  const { answers, show, said, writes } = await open({ 'GET /api/teams/night': NIGHT });
  const dialog = frame();
  show(<TeamEditor locals={{ mode: 'edit', teamId: 'night' }} {...dialog} />);
  await screen.findByRole('button', { name: 'Save' });
  // The form asks for the team as it opens.
  await act(settle);
  answers['GET /api/teams/night'] = 404;
  await press('Save');
  expect(said.mock.calls).toEqual([[{ text: 'general.label.deletedMeanwhile', type: 'error' }]]);
  expect([writes(), dialog.close.mock.calls]).toEqual([[], []]);

  cleanup();
  show(<TeamEditor locals={{ mode: 'edit', teamId: 'night' }} {...dialog} />);
  await waitFor(() => expect(dialog.cancel).toHaveBeenCalledOnce());
  expect(said.mock.calls.map(([{ text }]) => text)).toEqual([
    'general.label.deletedMeanwhile',
    'general.label.deletedMeanwhile',
  ]);
});

test('an edit of a user brings back nothing that somebody else has changed since the list was loaded', async () => {
  const now = { ...ERIK, language: 'de', customValues: [] };
  const { show, writes } = await open({
    'GET /api/sso/': [],
    'GET /api/customField/team/night': [],
    'GET /api/users/': [now],
    'PUT /api/users/erik': {},
  });
  const listed = { ...ERIK, inactiveSince: null, inactiveReason: null };
  show(<UserEditor locals={{ mode: 'edit', userData: listed }} {...frame()} />);
  fireEvent.change(await screen.findByLabelText(/^Name/), { target: { value: 'Erika' } });
  await press('Save');
  const { language, customValues, inactiveSince, inactiveReason } = now;
  const user = { name: 'Erika', language, customValues, inactiveSince, inactiveReason };
  expect(writes()).toMatchObject([{ body: { user } }]);
});

test.each([
  ['got lost', 0],
  ['a proxy has not waited for', 504],
])('a new team whose answer %s is made once', async (_, status) => {
  const teams = [NIGHT];
  const made = { _id: 'day', name: 'Day shift', user: [] };
  const { show, writes } = await open({
    'GET /api/users/': [ERIK],
    'GET /api/features/optional/': {},
    'GET /api/teams/': () => [...teams],
    'POST /api/teams/': () => {
      teams.push(made);
      return new RequestError(status, undefined);
    },
  });
  const dialog = frame();
  show(<TeamEditor locals={{ mode: 'new', teamId: null }} {...dialog} />);
  fireEvent.change(await screen.findByLabelText(/^Name/), { target: { value: `${made.name} ` } });
  await press('Save');
  expect([writes().length, dialog.close.mock.calls.length]).toEqual([1, 1]);
});

test('a new team that was lost with its line is made once there is another', async () => {
  const { answers, shell, show, writes } = await open({
    'GET /api/users/': [ERIK],
    'GET /api/features/optional/': {},
    'GET /api/teams/': [NIGHT],
  });
  answers['POST /api/teams/'] = () => {
    answers['POST /api/teams/'] = {};
    shell.app.trigger('disconnect');
    return new RequestError(0);
  };
  const dialog = frame();
  show(<TeamEditor locals={{ mode: 'new', teamId: null }} {...dialog} />);
  fireEvent.change(await screen.findByLabelText(/^Name/), { target: { value: 'Day shift' } });
  await press('Save');
  expect([writes().length, dialog.close.mock.calls.length]).toEqual([1, 0]);
  await act(async () => {
    shell.app.trigger('register');
    await settle();
  });
  await waitFor(() => expect(dialog.close).toHaveBeenCalledOnce());
  expect(writes()).toHaveLength(2);
});

test('a new user whose answer got lost keeps the password that was mailed', async () => {
  const users = [ERIK];
  const lost = new RequestError(0);
  const { answers, show, writes } = await open({
    'GET /api/sso/': [],
    'GET /api/users/': () => [...users],
    'POST /api/users/': () => {
      users.push({ ...ERIK, _id: 'nina', email: 'nina@example.com' });
      answers['GET /api/users/'] = lost;
      return lost;
    },
  });
  const dialog = frame();
  show(
    <UserEditor
      locals={{ mode: 'new', userData: { role: 'expert', language: 'en', team: 'night' } }}
      {...dialog}
    />,
  );
  const type = (label: RegExp, value: string) =>
    fireEvent.change(screen.getByLabelText(label), { target: { value } });
  await screen.findByLabelText(/^Name/);
  type(/^Name/, 'Nina');
  type(/^E-?mail/i, 'nina@example.com');
  await press('Save');
  expect(dialog.close).not.toHaveBeenCalled();

  answers['GET /api/users/'] = users;
  type(/^Name/, 'Nina N.');
  await press('Save');
  expect(writes()).toMatchObject([
    { call: 'POST /api/users/', body: { generatePassword: true } },
    { call: 'PUT /api/users/nina', body: { user: { name: 'Nina N.', generatePassword: false } } },
  ]);
  expect(dialog.close).toHaveBeenCalledOnce();
});

test.each([
  ['user', <Users key="users" />, 'Add user', /^Name/],
  ['announcement', <AnnouncementAdmin key="announcements" />, 'Add', /^Title/],
])(
  'a new %s that a lost sign-in interrupts is there again for its writer alone',
  async (_, view, add, label) => {
    const { shell, show } = await open({ 'GET /api/sso/': [], 'GET /api/announcements/': [] });
    show(
      <>
        {view}
        <DialogHost />
      </>,
    );
    const begin = async (_id: string) => {
      await act(async () => shell.auth.setCurrentUser({ _id, role: 'expert', hasAdminPrivileges: true }));
      await press(add);
      return screen.findByLabelText<HTMLInputElement>(label);
    };
    fireEvent.change(await begin('ada'), { target: { value: 'Nina' } });
    await act(async () => shell.auth.resetLoginInformation());
    expect(screen.queryByLabelText(label)).toBeNull();
    const found = [];
    for (const person of ['erik', 'ada', 'ada']) {
      found.push((await begin(person)).value);
      await press('Cancel');
    }
    expect(found).toEqual(['', 'Nina', '']);
  },
);

test('of a new user neither the password is kept on the device nor what was taken back', async () => {
  const { shell, show } = await open({ 'GET /api/sso/': [] });
  show(<UserEditor locals={{ mode: 'new', userData: { role: 'expert' } }} {...frame()} />);
  const name = await screen.findByLabelText(/^Name/);
  for (const value of ['N', '']) fireEvent.change(name, { target: { value } });
  expect(shell.keptWork.find('new-user')).toBeUndefined();

  fireEvent.click(screen.getByRole('switch', { name: /random password/ }));
  fireEvent.change(name, { target: { value: 'Nina' } });
  for (const field of screen.getAllByLabelText(/password/i, { selector: '[type="password"]' }))
    fireEvent.change(field, { target: { value: 'Hush!' } });
  expect(shell.keptWork.find('new-user')).toMatchObject({ name: 'Nina', password1: '', password2: '' });
});

test('whoever is refused is led to what is wrong, though the next frame comes before React draws by itself', async () => {
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((draw) => (draw(0), 0));
  const refusal = new RequestError(400, { errors: [{ path: 'email', message: 'EMAILINUSE' }] });
  const { show } = await open({ 'GET /api/sso/': [], 'PUT /api/users/erik': refusal });
  show(<UserEditor locals={{ mode: 'edit', userData: ERIK }} {...frame()} />);
  const email = await screen.findByLabelText(/^E-mail/);
  await press('Save');
  await waitFor(() => expect(document.activeElement).toBe(email));
  vi.restoreAllMocks();
});

test('a user keeps skills and identities that were not loaded; a failed save is told, and what was typed stays', async () => {
  const { answers, said, show, writes } = await open({
    'GET /api/customField/team/night': 500,
    'GET /api/sso/': 500,
    'PUT /api/users/erik': 503,
  });
  const dialog = frame();
  show(<UserEditor locals={{ mode: 'edit', userData: ERIK }} {...dialog} />);
  const name = await screen.findByLabelText<HTMLInputElement>(/^Name/);
  fireEvent.change(name, { target: { value: 'Erika' } });
  await press('Save');
  await screen.findByText(/\(503\)/);
  expect([name.value, dialog.close.mock.calls]).toEqual(['Erika', []]);
  expect(said.mock.calls).toEqual([[{ text: 'general.label.error.unanswered', type: 'error' }]]);

  answers['PUT /api/users/erik'] = {};
  await press('Save');
  const { customValues, sso, inactiveSince, inactiveReason } = ERIK;
  expect(writes().at(-1)?.body).toMatchObject({
    user: { name: 'Erika', customValues, sso, inactiveSince, inactiveReason, team: NIGHT },
  });
  expect(dialog.close).toHaveBeenCalled();
});

test.each([
  ['a team', <Teams key="teams" />, ['Delete: Night shift', 'Delete'], 'teams/night', 'teams/'],
  ['several users', <Users key="users" />, ['Select', 'Erik', 'Delete (1)', 'Delete'], 'users/', 'users'],
])('%s: deleted without a complaint although the answer got lost', async (_, view, presses, path, list) => {
  const ada = { ...ERIK, _id: 'ada', name: 'Ada' };
  const { answers, said, show } = await open({ 'GET /api/users': [ERIK, ada] });
  const request = `DELETE /api/${path}`;
  answers[request] = () => {
    answers[request] = {};
    answers[`GET /api/${list}`] = [];
    return new RequestError(0);
  };
  show(
    <>
      {view}
      <DialogHost />
    </>,
  );
  for (const name of presses) {
    if (name === 'Erik') fireEvent.click(await screen.findByRole('checkbox', { name: /^Erik/ }));
    else await press(name);
  }
  await screen.findByText(/^(No|There are no) /);
  expect(said).not.toHaveBeenCalled();
});

test.each([
  [
    'a user',
    <Users key="users" />,
    'Delete: Erik',
    'DELETE /api/users/erik',
    'OwnAccount',
    'admin.user.error.ownAccount',
  ],
  [
    'a team',
    <Teams key="teams" />,
    'Delete: Night shift',
    'DELETE /api/teams/night',
    undefined,
    'general.label.errorDuringDeletion',
  ],
])(
  '%s that the server will not delete stays in the list, and it says why',
  async (_, view, button, call, reason, text) => {
    const { said, show, writes } = await open({ [call]: new RequestError(409, { reason }) });
    show(
      <>
        {view}
        <DialogHost />
      </>,
    );
    await press(button);
    await press('Delete');
    await waitFor(() => expect(said).toHaveBeenCalledWith(expect.objectContaining({ text, type: 'error' })));
    expect(writes().map((request) => request.call)).toEqual([call]);
    expect(screen.getByRole('button', { name: button })).toBeTruthy();
  },
);

const provider = { _id: 'company', metadata: { name: 'company', matchingIdentifier: 'uid' } };
const known = { user: {}, teams: [NIGHT], skills: [], providers: [provider as never] };

/** Changes a user step by step, as somebody does who switches one thing after the other. */
const after = (mode: 'new' | 'edit', ...changes: Partial<UserDraft>[]) =>
  changes.reduce(changeUser, draftOf(mode, mode === 'edit' ? ERIK : {}));

test.each<[string, UserDraft, object]>([
  [
    'a program gets no mail, team or drawn password',
    after('new', { role: 'api-user' }, { password1: 'secret' }),
    {
      generatePassword: false,
      password: 'secret',
      team: undefined,
      sso: undefined,
      registrationMail: undefined,
    },
  ],
  [
    "a new administrator's identity is sent when one was typed",
    after('new', { role: 'admin' }, { identities: { company: 'ada' } }),
    { sso: [expect.objectContaining({ ssoID: 'company', value: 'ada' })] },
  ],
  [
    'a drawn password comes by mail',
    after('edit', { setsPassword: true }, { generatePassword: true }, { includeQRCode: true }),
    { generatePassword: true, updateMail: true, includeQRCode: true, password: undefined },
  ],
  [
    'without the mail no password is drawn',
    after('edit', { setsPassword: true }, { generatePassword: true }, { updateMail: false, password1: 'x' }),
    { generatePassword: false, updateMail: undefined, password: 'x' },
  ],
  [
    'closed inputs change no password',
    after('edit', { setsPassword: true }, { password1: 'x', updateMail: true }, { setsPassword: false }),
    { generatePassword: false, updateMail: undefined, password: undefined },
  ],
])('%s', (_, draft, expected) => {
  const body = draft.mode === 'new' ? newUserBody(draft, known) : editedUserBody(draft, known);
  expect({
    ...Object.fromEntries(Object.keys(expected).map((name) => [name, undefined])),
    ...body,
  }).toMatchObject(expected);
});

test('whoever turns a program into a person is warned until the next change', () => {
  const changes = [{ role: 'api-user' }, { role: 'expert' }, { name: 'Erika' }];
  const warned = changes.map((_, last) => after('edit', ...changes.slice(0, last + 1)).wasApiUser);
  expect(warned).toEqual([false, true, false]);
});

const refusal = (path: string, message: string) => ({ errors: { [path]: { path, message } } });

test.each<[number, unknown, object]>([
  [403, undefined, { form: { text: 'views.profile.error.authenticationFailed' } }],
  [503, undefined, { form: { text: 'views.profile.error.unspecified', detail: '503' } }],
  [422, refusal('email', 'EMAILINUSE'), { email: { text: 'views.profile.error.emailAlreadyInUse' } }],
  [
    422,
    refusal('password', 'PASSWORDINVALID'),
    {
      password1: { text: 'views.profile.error.invalidPassword' },
      form: { text: 'views.profile.error.unspecified', detail: 'PASSWORDINVALID' },
    },
  ],
  [409, { reason: 'TEAM_NOT_IN_SYSTEM' }, { form: { text: 'admin.user.error.teamNotInSystem' } }],
  [409, { message: 'LastAdministrator' }, { form: { text: 'admin.user.error.lastAdministrator' } }],
  [409, undefined, { form: { text: 'views.profile.error.unspecified' } }],
])('the editor says why the server refused: %d %j', (status, data, faults) => {
  expect(judgeRefusal(new RequestError(status, data))).toEqual(faults);
});

test('whoever loses the right to administer is led out of the console', async () => {
  const user = { _id: 'ada', role: 'expert', hasAdminPrivileges: true } as const;
  const answers = { 'GET /api/teams': [NIGHT], 'GET /api/users': [ERIK] };
  const { shell, show } = await testShell({ user, page: 'ADMIN', tables: { en }, answers });
  show(<Admin />);
  await screen.findByRole('heading', { name: 'Administration' });
  await act(async () => {
    shell.auth.setCurrentUser({ ...user, hasAdminPrivileges: false });
    await settle();
  });
  expect(shell.router.current.get()?.name).toBe('DASHBOARD');
});

test('voice glasses can scroll the console, also a screen that is embedded there', async () => {
  const user = { _id: 'ada', role: 'expert', hasAdminPrivileges: true } as const;
  const platform = { vuzix: true, hmt1: true };
  const answers = { 'GET /api/teams': [NIGHT], 'GET /api/users': [ERIK] };
  const { show } = await testShell({ user, platform, page: 'ADMIN', tables: { en }, answers });
  show(<Admin />);
  const view = await screen.findByRole('main');
  await press('Scroll down');
  await press('Scroll down');
  await press('Scroll up');
  expect(view.scrollTop).toBe(200);

  const { happyDOM } = window as unknown as { happyDOM: { settings: object } };
  Object.assign(happyDOM.settings, { enableIframePageLoading: true });
  const { contentWindow } = view.appendChild(document.createElement('iframe'));
  const scrollBy = vi.spyOn(contentWindow!, 'scrollBy');
  await press('Scroll down');
  expect(scrollBy).toHaveBeenCalledWith(0, 200);
  expect(view.scrollTop).toBe(200);
});
