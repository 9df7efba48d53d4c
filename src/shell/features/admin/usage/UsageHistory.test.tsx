// @vitest-environment happy-dom
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { testShell } from '../../../testing.tsx';
import UsageHistory from './UsageHistory.tsx';

test('the last 24 hours end now, also on a page that was opened yesterday', async () => {
  const sampleOf = (date: Date) => ({ date: date.toISOString(), amountOfUsers: 2, active: 1 });
  const old = sampleOf(new Date(Date.now() - 48 * 3_600_000));
  const { answers, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: { 'GET /api/usage/': { data: [old] } },
  });
  show(<UsageHistory />);
  await screen.findByText(/noCalls/);
  answers['GET /api/usage/'] = { data: [old, sampleOf(new Date())] };
  fireEvent.click(screen.getByRole('button', { name: /today/ }));
  await waitFor(() => expect(screen.queryByText(/noCalls/)).toBeNull());
});

test('the legend changes its language with the page', async () => {
  const { shell, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    answers: {
      'GET /api/usage/': { data: [{ date: new Date().toISOString(), amountOfUsers: 2, active: 1 }] },
    },
    tables: { de: { 'directive.usageHistory.text.calls': 'Anrufe' } },
  });
  show(<UsageHistory />);
  await screen.findByText(/text\.calls/);
  await act(() => shell.texts.use('de'));
  await screen.findByText('Anrufe');
});
