// @vitest-environment happy-dom
import { act } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press, showScreen } from '../../instructions/testing.tsx';
import { CallFields } from './CallFields.tsx';
import { editorSlice } from './editorSlice.ts';

test('a picture that cannot be removed says so', async () => {
  const notify = vi.fn();
  const { widgets } = await showScreen(<CallFields />, {}, { notify });
  const joinPreviewImage = { _id: 'pump', filename: 'pump.png', contentType: 'image/png' };
  act(
    () =>
      void widgets.widgetsStore.dispatch(
        editorSlice.action('SCHEDULING/ADD_JOIN_PREVIEW_IMAGE', { joinPreviewImage }),
      ),
  );
  await press(/pump.png/);
  await vi.waitFor(() => expect(notify).toHaveBeenCalledExactlyOnceWith(expect.anything(), 'error'));
});
