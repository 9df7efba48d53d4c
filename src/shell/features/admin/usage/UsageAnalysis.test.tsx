// @vitest-environment happy-dom
import { cleanup, fireEvent, screen, waitForElementToBeRemoved, within } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { KitContext, plainKit } from '../../../../ui/kit.ts';
import { testShell } from '../../../testing.tsx';
import UsageAnalysis from './UsageAnalysis.tsx';

afterEach(cleanup);

async function choose(list: RegExp, option: string | RegExp) {
  fireEvent.mouseDown(await screen.findByRole('combobox', { name: list }));
  const options = await screen.findByRole('listbox');
  fireEvent.click(await within(options).findByText(option));
  fireEvent.keyDown(options, { key: 'Escape' });
  await waitForElementToBeRemoved(options);
}

test('the figures are those of the latest choice, also when it was changed while they loaded', async () => {
  const { answers, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/teams/': [{ _id: 't', name: 'Line 4', user: ['ann'] }],
      'GET /api/users/list?userList=ann': new Promise(() => {}),
    },
  });
  show(<UsageAnalysis />);
  await choose(/Team/, 'Line 4');
  await choose(/selectData/, /userData/);
  answers['GET /api/users/list?userList=ann'] = [{ _id: 'ann', name: 'Ann', email: 'ann@example.com' }];
  answers['GET /api/callControl/users?userList=ann%40example.com'] = [];
  await choose(/selectData/, /callData/);
  expect(await screen.findByText(/noMatches/)).toBeTruthy();
});

test('the figures of another choice begin on their first page', async () => {
  const people = Array.from({ length: 30 }, (_, place) => ({
    _id: String(place),
    name: `Person ${place + 10}`,
  }));
  const { shell, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/teams/': [
        { _id: 't', name: 'Line 4', user: ['ann'] },
        { _id: 'u', name: 'Line 5', user: ['ben'] },
      ],
      'GET /api/users/list?userList=ann': people,
      'GET /api/users/list?userList=ann&userList=ben': people,
    },
  });
  show(
    <KitContext value={{ ...plainKit, bookmarks: shell.bookmarks }}>
      <UsageAnalysis />
    </KitContext>,
  );
  await choose(/Team/, 'Line 4');
  await choose(/selectData/, /userData/);
  await screen.findByText('Person 10');
  fireEvent.click(screen.getByRole('button', { name: /next/i }));
  await screen.findByText('Person 39');
  await choose(/Team/, 'Line 5');
  await screen.findByText('Person 10');
});
