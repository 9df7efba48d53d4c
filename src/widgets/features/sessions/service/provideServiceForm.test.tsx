// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { expect, onTestFinished, test, vi } from 'vitest';

import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import plugin from '../plugin.ts';
import ProvideServiceForm from './ProvideServiceForm.tsx';

async function typeNumber() {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  onTestFinished(cleanup);
  const { widgets, handOver } = startWidgets(plugin);
  vi.spyOn(widgets.restClient, 'call').mockRejectedValue(new Error('No server'));
  handOver();
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <ProvideServiceForm params={{}} query={new URLSearchParams()} />
      </Provider>
    </WidgetsContext>,
  );
  const [number, password] = screen.getAllByRole<HTMLInputElement>('textbox');
  await userEvent.type(number!, '123456789');
  return { number, password };
}

test.each([
  ['a habitual Tab after the number stays there', '{Tab}12345', '12345'],
  ['the Tab after the password leads on', '12345{Tab}9', '12345'],
])('the last digit of the number leads to the password, and %s', async (_, keys, typed) => {
  const { password } = await typeNumber();
  await userEvent.keyboard(keys);
  expect(password?.value.replaceAll(' ', '')).toBe(typed);
});

test('Shift and Tab lead back to a mistyped number at once', async () => {
  const { number } = await typeNumber();
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(number);
});
