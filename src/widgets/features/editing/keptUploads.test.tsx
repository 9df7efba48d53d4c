// @vitest-environment happy-dom
import { act, render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import {
  RunningUploadsContext,
  useRunningUploads,
  type RunningUploads,
} from '../../../ui/files/runningUploads.ts';
import { startWidgets } from '../../app/testing.ts';
import { WidgetsContext } from '../../app/useWidgets.ts';
import { KeptUploads } from './KeptUploads.tsx';

test('a film that is on its way when a call comes is kept, however large it is', () => {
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
  render(
    <WidgetsContext value={widgets}>
      <Editor />
    </WidgetsContext>,
  );
  const file = Object.defineProperty(new File([], 'film.mp4'), 'size', { value: 200 * 1024 * 1024 });
  act(() => uploads.list.set([{ key: 1, place: 'step', name: file.name, file, progress: 0 }]));
  expect(keep).toHaveBeenCalledWith('instruction new uploads', { files: [{ place: 'step', file }] });
});
