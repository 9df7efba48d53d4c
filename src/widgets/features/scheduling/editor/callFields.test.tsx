// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { expect, onTestFinished, test, vi } from 'vitest';

import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { KitContext, plainKit } from '../../../../ui/kit.ts';
import { startWidgets } from '../../../app/testing.ts';
import { WidgetsContext } from '../../../app/useWidgets.ts';
import { CallFields } from './CallFields.tsx';
import { editorSlice } from './editorSlice.ts';

test('a picture that cannot be removed says so', async () => {
  onTestFinished(cleanup);
  const { widgets } = startWidgets();
  vi.spyOn(widgets.restClient, 'call').mockRejectedValue(new RequestError(0));
  const notify = vi.fn();
  render(
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <KitContext value={{ ...plainKit, notify }}>
          <CallFields />
        </KitContext>
      </Provider>
    </WidgetsContext>,
  );
  const joinPreviewImage = { _id: 'pump', filename: 'pump.png', contentType: 'image/png' };
  act(
    () =>
      void widgets.widgetsStore.dispatch(
        editorSlice.action('SCHEDULING/ADD_JOIN_PREVIEW_IMAGE', { joinPreviewImage }),
      ),
  );
  await act(async () => screen.getByRole('button', { name: /pump.png/ }).click());
  expect(notify).toHaveBeenCalledExactlyOnceWith(expect.anything(), 'error');
});
