// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';

import type { Kit } from '../../../../ui/kit.ts';
import { press, showScreen } from '../../instructions/testing.tsx';
import { SessionDetails } from './SessionDetails.tsx';

it('a file of sessions that takes long is seen to be on its way, until it is there or has failed', async () => {
  let answer: (file: unknown) => void;
  const startDate = '2026-11-19T00:00:00+01:00';
  const notify = vi.fn<Kit['notify']>();
  const { saved } = await showScreen(
    <SessionDetails sessions={[{ startDate }]} params={{ startDate, endDate: startDate, teams: [] }} />,
    { 'POST monitoring/calls/list/download': () => new Promise((end) => (answer = end)) },
    { notify },
  );
  const isBusy = () => screen.getByRole('button', { name: 'CSV', hidden: true }).getAttribute('aria-busy');
  for (const [outcome, files] of [
    [500, 0],
    [{}, 1],
  ]) {
    await press('CSV');
    fireEvent.click(screen.getByRole('menuitem', { name: 'CSV' }));
    expect(isBusy()).toBe('true');
    await act(async () => answer(outcome));
    await expect.poll(isBusy).toBe('false');
    expect(saved).toHaveLength(files as number);
    // Once, for the first.
    expect(notify).toHaveBeenCalledOnce();
  }
});
