// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { settle } from '../../core/fakes.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { HttpError } from '../../core/server/http.ts';
import { testShell } from '../../testing.tsx';
import MachineTypesDialog from './machines/MachineTypesDialog.tsx';
import SkillDialog from './skills/SkillDialog.tsx';

afterEach(cleanup);

const ends = { close: vi.fn(), cancel: vi.fn() } satisfies Partial<DialogProps>;

test.each([
  ['skill', 'customField/', true, <SkillDialog key="" locals={{ teams: [] }} {...ends} />],
  ['machine type', 'machineTypes', false, <MachineTypesDialog key="" locals={{}} {...ends} />],
])('a new %s is made once, though its answer gets lost', async (_, path, staysDead, dialog) => {
  const list: object[] = [{ _id: 'old', name: 'Presses' }];
  const lost = new HttpError(0, undefined);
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
