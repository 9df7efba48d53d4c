// @vitest-environment happy-dom
import { act, render } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { FileConfig } from '../../../protocol/files.ts';
import {
  RunningUploadsContext,
  useRunningUploads,
  type RunningUploads,
} from '../../../ui/files/runningUploads.ts';
import { KitContext, plainKit } from '../../../ui/kit.ts';
import { startWidgets } from '../../app/testing.ts';
import { WidgetsContext } from '../../app/useWidgets.ts';
import { KeptUploads } from './KeptUploads.tsx';

vi.mock('../../../ui/files/sendFile.ts', () => ({ sendFile: () => new Promise(() => {}) }));

test('films that are on their way when a call comes are kept, however large they are, and each is written once', () => {
  onTestFinished(() => void vi.restoreAllMocks());
  // The files of this test's page can't be cloned.
  vi.spyOn(globalThis, 'structuredClone').mockImplementation((work) => work);
  const { widgets } = startWidgets();
  const keep = vi.spyOn(widgets.keptWork, 'keep');
  let uploads: RunningUploads;
  function Editor() {
    uploads = useRunningUploads();
    return (
      <RunningUploadsContext value={uploads}>
        <KeptUploads name="instruction new" additionalMetadata={{}} onStored={() => {}} />
      </RunningUploadsContext>
    );
  }
  const notify = vi.fn();
  const editorWith = (uploadRules: FileConfig | null) => (
    <KitContext value={{ ...plainKit, notify, uploadRules }}>
      <WidgetsContext value={widgets}>
        <Editor />
      </WidgetsContext>
    </KitContext>
  );
  const { unmount } = render(editorWith(null));
  const films = Array.from({ length: 11 }, (_, index) => {
    const file = Object.defineProperty(new File([], `${index}.mp4`, { type: 'video/mp4' }), 'size', {
      value: 200 * 1024 * 1024,
    });
    return { key: index, place: 'step', name: file.name, file, progress: 0 };
  });
  const arrived = { ...films[0]!, id: 'stored' };
  act(() => uploads.list.set(films));
  act(() => uploads.list.set([arrived, ...films.slice(1)]));
  expect(keep).toHaveBeenCalledTimes(films.length);
  unmount();

  // After a reload the server's rules may come later than the editor.
  const { rerender } = render(editorWith(null));
  rerender(editorWith({ videos: { mimeTypes: ['video/mp4'], maxSize: 500 }, maxFileSize: 500 }));
  expect(notify).not.toHaveBeenCalled();
  expect(uploads!.list.get().map(({ name }) => name)).toEqual(films.slice(1).map(({ name }) => name));
});
