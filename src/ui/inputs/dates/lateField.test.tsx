// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { state } from '../../../shared/state.ts';
import { KitContext, plainKit } from '../../kit.ts';
import { DateField } from './DateField.tsx';

const isLineUp = state(false);
vi.mock('../../../shared/loadCode.ts', () => ({
  async loadCode() {
    if (!isLineUp.get()) throw new TypeError('Failed to fetch');
    return { default: () => <input aria-label="Here" /> };
  },
}));

test('a field that shows first without a line takes nothing along of what stands beside it', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers();
  render(
    <KitContext value={{ ...plainKit, isLineUp }}>
      <input aria-label="Name" defaultValue="Press 4" />
      <DateField label="Until" value={null} onChange={() => {}} />
    </KitContext>,
  );
  await act(() => vi.advanceTimersByTimeAsync(5000));
  expect(screen.getByLabelText<HTMLInputElement>('Until').disabled).toBe(true);
  act(() => isLineUp.set(true));
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(screen.getByLabelText('Here').isConnected).toBe(true);
  expect(screen.getByLabelText<HTMLInputElement>('Name').value).toBe('Press 4');
});
