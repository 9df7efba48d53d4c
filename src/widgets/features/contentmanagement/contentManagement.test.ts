import { expect, test, vi } from 'vitest';

import type { ContentTemplate } from '../../../protocol/contentManagement.ts';
import { createContentManagementActions } from './contentManagement.ts';

test('a save that the server refuses in the body of its answer has failed at once', async () => {
  const call = vi.fn(async () => ({ success: false }));
  const { updateContent } = createContentManagementActions({
    restClient: { call },
    widgetsStore: {},
    createLogger: () => ({ error() {} }),
  } as never);
  expect(await updateContent({ _id: 'privacy' } as ContentTemplate, {} as never)).toBe(false);
  expect(call).toHaveBeenCalledOnce();
});
