// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import en from '../../texts/en.json';
import AdminLdap from './AdminLdap.tsx';

afterEach(cleanup);

const STATUS = {
  state: 'IDLE',
  enabled: true,
  skillList: ['Presses', 'Lathes'],
  skillTeams: false,
  daysToRemoveInactiveUser_NotFound: 30,
  daysToRemoveInactiveUser_Other: 60,
  lastLDAPRequest: new Date(2024, 2, 7, 9, 5, 0).toISOString(),
  requestedUser: 4,
  duplicateMails: ['emil@example.com'],
  lastDBChangesLog: 'Run ended',
};

async function openView(status: unknown, run?: unknown) {
  const { said, show } = await testShell({
    user: { role: 'expert', hasAdminPrivileges: true },
    tables: { en },
    answers: { 'GET /api/ldap/': status, 'GET /api/ldap/start': run },
  });
  const { container } = show(<AdminLdap />);
  await act(settle);
  const start = screen.getByRole<HTMLButtonElement>('button', { name: 'Start a run now' });
  return { start, said, text: () => container.textContent };
}

test.each([
  ['a text of its own', { error: 'No <b>route</b>' }, 'No <b>route</b>'],
  ['an error', 500, 'general.label.systemNotReachable'],
  ['a refusal', 403, 'general.label.error.forbidden'],
  ['nothing that can be read', { ...STATUS, skillList: 7 }, 'general.label.systemNotReachable'],
])('a run that ends with %s is told, changes nothing, and can be tried again', async (_, answer, text) => {
  const { start, said, text: shown } = await openView(STATUS, answer);
  const before = shown();
  expect(before).toContain('Mar 7, 2024 9:05:00');
  expect(before).toContain('emil@example.com');
  fireEvent.click(start);
  expect(start.getAttribute('aria-busy')).toBe('true');
  await act(settle);
  expect(said).toHaveBeenCalledWith({ text, type: 'error' });
  expect(shown()).toBe(before);
  expect(start.getAttribute('aria-busy')).toBe('false');
});

test.each([
  [{}, ['Set skills for: Presses, Lathes', 'after 30 days if not found', 'after 60 days if wrong'], false],
  [{ skillList: [] }, ['No skills set'], false],
  [{ daysToRemoveInactiveUser_Other: -1 }, ['after 30 days if not found'], false],
  [
    { daysToRemoveInactiveUser_Other: -1, daysToRemoveInactiveUser_NotFound: -1 },
    ['Deactivated user will not automatically removed'],
    false,
  ],
  [{ state: 'DISABLED' }, ['State: DISABLED'], true],
])('with %j it reads %j', async (changes, texts, isDisabled) => {
  const { start, text } = await openView({ ...STATUS, ...changes });
  for (const part of texts) expect(text()).toContain(part);
  expect(start.disabled).toBe(isDisabled);
});
