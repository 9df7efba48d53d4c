// @vitest-environment happy-dom
import { fireEvent, screen, waitForElementToBeRemoved, within } from '@testing-library/react';
import { expect, test } from 'vitest';

import { testShell } from '../../../testing.tsx';
import UsageAnalysis from './UsageAnalysis.tsx';

test('the figures are those of the latest choice, also when it was changed while they loaded', async () => {
  const { answers, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/teams/': [{ _id: 't', name: 'Line 4', user: ['ann'] }],
      'GET /api/users/list?userList=ann': new Promise(() => {}),
    },
  });
  show(<UsageAnalysis />);
  const choose = async (list: RegExp, option: string | RegExp) => {
    fireEvent.mouseDown(await screen.findByRole('combobox', { name: list }));
    const options = await screen.findByRole('listbox');
    fireEvent.click(await within(options).findByText(option));
    fireEvent.keyDown(options, { key: 'Escape' });
    await waitForElementToBeRemoved(options);
  };
  await choose(/Team/, 'Line 4');
  await choose(/selectData/, /userData/);
  answers['GET /api/users/list?userList=ann'] = [{ _id: 'ann', name: 'Ann', email: 'ann@example.com' }];
  answers['GET /api/callControl/users?userList=ann%40example.com'] = [];
  await choose(/selectData/, /callData/);
  expect(await screen.findByText(/noMatches/)).toBeTruthy();
});
