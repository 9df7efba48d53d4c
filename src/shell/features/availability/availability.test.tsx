// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { AvailabilityRecord } from '../../../protocol/availability.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import { createAvailability } from './availability.ts';
import AvailabilityPopup from './AvailabilityPopup.tsx';
import AvailabilitySettings from './AvailabilitySettings.tsx';
import plugin from './plugin.ts';

afterEach(cleanup);

const SAVE = 'PUT /api/users/me/availability';
const CONTACTS = 'GET /api/users/me/contacts';
const { signal: life } = new AbortController();
const forwarding = { calls_forward_to: 'kim', from: null, until: null, message: '' };
const erik = {
  _id: 'erik',
  role: 'expert',
  availability: { presence: null, absence: forwarding },
} as const;

async function setUp({ isSignedIn = true, answer = {} as unknown } = {}) {
  const frame = await testShell({
    plugins: [plugin],
    user: isSignedIn ? erik : {},
    answers: { [SAVE]: answer, [CONTACTS]: [] },
  });
  const { shell, requests } = frame;
  shell.app.trigger('register');
  const setCurrentUser = vi.spyOn(shell.auth, 'setCurrentUser');
  const availability = shell.service(createAvailability);
  const dialog: DialogProps = { locals: {}, close: vi.fn(), cancel: vi.fn() };
  const saved = () => requests.flatMap(({ call, body }) => (call === SAVE ? [body] : []));
  return { ...frame, availability, setCurrentUser, dialog, saved };
}

const press = (name: string) =>
  act(async () => {
    fireEvent.click(screen.getByRole('button', { name }));
    await settle();
  });

it('takes over what the server saved, unless somebody else has signed in meanwhile', async () => {
  const own = { _id: 'erik', availability: { absence: null } };
  const { availability, setCurrentUser } = await setUp({ answer: own });
  expect(await availability.save({ absence: null }, life)).toEqual(own.availability);
  expect(setCurrentUser).toHaveBeenCalledWith(own);

  const late = await setUp({ answer: { _id: 'lea' } });
  await late.availability.save({ absence: null }, life);
  expect(late.setCurrentUser).not.toHaveBeenCalled();
});

it('takes over what the server has saved though its answer got lost', async () => {
  const { answers, availability, setCurrentUser } = await setUp({ answer: new RequestError(0) });
  const me = { ...erik, availability: { presence: null, absence: null } };
  answers['GET /api/users/me'] = me;
  expect(await availability.save({ absence: null }, life)).toEqual(me.availability);
  expect(setCurrentUser).toHaveBeenCalledWith(me);
});

it("a save that waits for the line ends with the sign-in, and is not the next person's", async () => {
  const { availability, saved, shell } = await setUp({ answer: erik });
  shell.app.trigger('disconnect');
  const waiting = expect(availability.save({ absence: null }, life)).rejects.toThrow();
  shell.broadcasts.send('AUTH:RESET');
  shell.app.trigger('register');
  await waiting;
  expect(saved()).toEqual([]);
});

it('neither saves nor shows anything for people who have no availability', async () => {
  const { availability, shell, saved } = await setUp({ isSignedIn: false });
  await expect(availability.save({ absence: null }, life)).rejects.toThrow();
  availability.showPopup();
  expect([saved(), shell.dialogs.open.get()]).toEqual([[], []]);
});

it('keeps the forwarding when somebody saves without a choice, and ends it with a reset', async () => {
  const { show, dialog, saved } = await setUp({ answer: erik });
  show(<AvailabilityPopup {...dialog} />);
  await press('general.button.save');
  await press('general.button.reset');
  expect(saved()).toEqual([{ absence: forwarding }, { absence: null }]);
});

it.each(['save', 'reset'])('asks before "%s" takes a planned absence away', async (button) => {
  const { show, availability, answers, saved } = await setUp({ answer: erik });
  const from = new Date(Date.now() + 86_400_000).toISOString();
  const planned = { ...erik, availability: { presence: null, absence: { ...forwarding, from } } };
  show(<DialogHost />);
  act(() => availability.showPopup());
  fireEvent.change(await screen.findByRole('combobox'), { target: { value: '30minutes' } });
  // It was planned on another device, after this one has asked.
  answers['GET /api/users/me'] = planned;
  for (const answer of ['cancel', 'delete']) {
    await press(`general.button.${button}`);
    expect(saved()).toEqual([]);
    fireEvent.click(await screen.findByRole('button', { name: `general.button.${answer}` }));
    await act(settle);
  }
  expect(saved()).toHaveLength(1);
});

it.each([
  ['pop-up', AvailabilityPopup],
  ['settings', AvailabilitySettings],
])('the %s stay open and say so when saving fails', async (_, Dialog) => {
  const { show, said, dialog } = await setUp({ answer: 500 });
  show(<Dialog {...dialog} />);
  await press('general.button.save');
  expect(said).toHaveBeenCalledWith({ text: 'general.label.errorWhileSaving', type: 'error' });
  expect(dialog.close).not.toHaveBeenCalled();
});

it('an absence is saved at once over one that the same person has just entered on their phone', async () => {
  const { show, dialog, answers, saved } = await setUp({ answer: erik });
  answers['GET /api/users/me'] = erik;
  show(<AvailabilityPopup {...dialog} />);
  await act(settle);
  fireEvent.change(screen.getByRole('combobox'), { target: { value: '30minutes' } });
  const absence = { ...forwarding, from: new Date(0).toISOString() };
  answers['GET /api/users/me'] = { ...erik, availability: { presence: null, absence } };
  await press('general.button.save');
  expect(saved()).toHaveLength(1);
});

const workday = { weekdays: '1111100', from: null, until: null, timeZone: null };

it.each([
  ['pop-up', AvailabilityPopup, { absence: { calls_forward_to: 'lea' } }],
  [
    'settings',
    AvailabilitySettings,
    { absence: { calls_forward_to: 'lea', message: 'Soon' }, presence: { weekdays: '1111100' } },
  ],
])('the %s keep what the same person has changed on another device', async (_, Dialog, kept) => {
  const { show, dialog, answers, saved } = await setUp({ answer: erik });
  const absence = { ...forwarding, calls_forward_to: 'lea', message: 'Soon' };
  show(<Dialog {...dialog} />);
  await act(settle);
  answers['GET /api/users/me'] = { ...erik, availability: { presence: workday, absence } };
  await press('general.button.save');
  expect(saved()).toMatchObject([kept]);
});

it.each([
  [
    'pop-up',
    AvailabilityPopup,
    (option: string) => fireEvent.change(screen.getByRole('combobox'), { target: { value: option } }),
    ['30minutes', '60minutes'],
    ({ absence }: AvailabilityRecord) => Date.parse(absence!.until!) - Date.parse(absence!.from!),
    [1_800_000, 3_600_000],
  ],
  [
    'settings',
    AvailabilitySettings,
    (day: string) => fireEvent.click(screen.getByRole('checkbox', { name: new RegExp(day) })),
    ['sunday', 'saturday'],
    ({ presence }: AvailabilityRecord) => presence!.weekdays,
    ['1111110', '1111100'],
  ],
])(
  'the %s save what is changed after the line was lost with a save, too',
  async (_, Dialog, change, [first, second], read, expected) => {
    const { show, shell, dialog, answers, saved } = await setUp();
    const store = () => {
      const availability = { ...erik.availability, ...(saved().at(-1) as AvailabilityRecord) };
      return (answers['GET /api/users/me'] = { ...erik, availability });
    };
    answers['GET /api/users/me'] = erik;
    answers[SAVE] = () => {
      shell.app.trigger('disconnect');
      store();
      return new RequestError(0);
    };
    show(<Dialog {...dialog} />);
    await act(settle);
    change(first!);
    await press('general.button.save');
    change(second!);
    expect(dialog.close).not.toHaveBeenCalled();
    answers[SAVE] = store;
    await act(async () => {
      shell.app.trigger('register');
      await settle();
    });
    expect(saved().map((record) => read(record as AvailabilityRecord))).toEqual(expected);
    expect(dialog.close).toHaveBeenCalledOnce();
  },
);

it('the settings lead to the missing end of work, and save no half working time', async () => {
  const { show, dialog, saved } = await setUp();
  show(<AvailabilitySettings {...dialog} />);
  const [start, end] = ['startOfWork', 'endOfWork'].map((name) =>
    document.querySelector<HTMLInputElement>(`[name=${name}]`),
  );
  fireEvent.change(start!, { target: { value: '08:00' } });
  await press('views.profile.availability.presence');
  expect(end!.closest('[hidden]')).not.toBeNull();
  await press('general.button.save');
  expect([document.activeElement, saved(), end!.closest('[hidden]')]).toEqual([end, [], null]);
  // The first digit of the minutes makes it a time already.
  fireEvent.change(end!, { target: { value: '16:03' } });
  expect(end!.closest('[hidden]')).toBeNull();

  await press('views.profile.availability.presence');
  fireEvent.invalid(end!);
  expect(end!.closest('[hidden]')).toBeNull();
});

it('the settings take nothing while they are saved, which would be gone with it', async () => {
  const { show, dialog, answers } = await setUp();
  const { answer, arrive } = lateAnswer();
  answers[SAVE] = answer;
  show(<AvailabilitySettings {...dialog} />);
  await press('general.button.save');
  const isPermanent = screen.getByRole('switch');
  fireEvent.click(isPermanent);
  expect(isPermanent.getAttribute('aria-checked')).toBe('false');
  await act(async () => arrive(500));
  fireEvent.click(isPermanent);
  expect(isPermanent.getAttribute('aria-checked')).toBe('true');
});

it('says when the colleagues could not be loaded, and offers them after another try, admins and odd records aside', async () => {
  const { show, dialog, answers } = await setUp();
  answers[CONTACTS] = 500;
  show(<AvailabilitySettings {...dialog} />);
  await screen.findByText('general.label.systemNotReachable');
  answers[CONTACTS] = [
    null,
    { _id: 'lea', name: 'Lea', role: 'expert' },
    { _id: 'a', name: 'A', role: 'admin' },
  ];
  await press('general.button.tryAgain');
  const offered = screen.getAllByRole<HTMLOptionElement>('option').map(({ value }) => value);
  expect(offered).toEqual(['', 'kim', 'lea']);
});
