import { expect, test, vi } from 'vitest';

import type { ContentTemplate } from '../../../protocol/contentManagement.ts';
import { createContentManagementActions } from './contentManagement.ts';
import { createTemplateEditor } from './editor/templateEditor.ts';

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

test('"Reset" asks before it drops what was typed and not saved', async () => {
  const data = [{ language: 'en', title: '', content: null, defaultContent: 'Default' }];
  const template: ContentTemplate = {
    _id: 'imprint',
    title: '',
    mimeType: 'html',
    variables: [],
    tags: [],
    data,
  };
  const resetContent = vi.fn(async () => true);
  const editor = createTemplateEditor(
    {
      keptWork: { find: () => undefined, keep() {}, drop() {} },
      router: { isChosen: () => true },
      service: () => ({ getTemplate: async () => template, resetContent }),
    } as never,
    template,
    'en',
  );
  editor.changeEntry({ content: 'Typed' });
  expect([await editor.reset(), resetContent.mock.calls.length]).toEqual(['question', 0]);
  expect(await editor.reset(true)).toBe('reset');
});
