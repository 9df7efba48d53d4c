// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';

import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import { ReceiveServiceForm } from './ReceiveServiceForm.tsx';

afterEach(cleanup);

test('a customer shares number and password, but nothing without them or without words', async () => {
  const share = vi.fn<(content: ShareData) => Promise<void>>().mockResolvedValue();
  Object.assign(navigator, { share });
  const { widgets, handOver } = startWidgets();
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <ReceiveServiceForm />
      </Provider>
    </WidgetsContext>,
  );
  const press = () => fireEvent.click(screen.getAllByRole('button').at(-1)!);
  press();
  expect(share).not.toHaveBeenCalled();
  act(() => handOver({ serviceID: '123456789', servicePassword: '12345' }));
  press();
  expect(share).not.toHaveBeenCalled();
  await act(() => widgets.translationService.dynamicallyImportTranslations('en'));
  act(() => handOver({ appName: 'Help' }));
  press();
  expect(share.mock.calls[0]?.[0].url).toMatch(/\/provide-service\/123456789\/12345$/);
});
