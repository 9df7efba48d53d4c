// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it } from 'vitest';

import { testShell } from '../../../testing.tsx';
import { PersonalData } from './PersonalData.tsx';

it('tells what is wrong at every change, before anything is saved', async () => {
  const { show } = await testShell({ user: { _id: 'me', name: 'Kim', role: 'expert' } });
  show(<PersonalData isEditing onEdit={() => {}} onClose={() => {}} />);
  const type = (label: RegExp, value: string) =>
    fireEvent.change(screen.getByLabelText(label), { target: { value } });
  const faults = () =>
    screen.queryAllByText(/profile\.error/).map((one) => one.textContent.split('.').at(-1));

  type(/label\.name/, ' ');
  expect(faults()).toEqual(['nameCannotBeEmpty']);
  fireEvent.click(screen.getByText(/setNewPassword/));
  expect(faults()).toEqual(['nameCannotBeEmpty']);
  type(/label\.name/, 'Kim');
  type(/label\.oldPassword/, 'demo');
  expect(faults()).toEqual(['invalidPassword', 'passwordNotEqual']);
});
