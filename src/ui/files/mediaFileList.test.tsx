// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { use, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';

import type { MediaFile } from '../../protocol/files.ts';
import { leaveDialog, topmostDialog } from '../dialogs/leaveDialog.ts';
import { KitContext } from '../kit.ts';
import { createStandInSpeech } from '../voice/standInSpeech.ts';
import { VoiceContext } from '../voice/useVoice.ts';
import { createVoiceCommandService } from '../voice/voiceCommandService.ts';
import { previewOf } from './fileKinds.ts';
// Loaded ahead, so that no test waits for its code.
import FileOptions from './FileOptions.tsx';
import '../viewer/MediaViewer.tsx';
import { MediaFileList, type FileChanges, type MediaFileListProps } from './MediaFileList.tsx';
import { ViewerModal } from './ViewerModal.tsx';

vi.mock('./countPages.ts', () => ({ countPages: async () => 12 }));
afterEach(cleanup);

const file = (id: string, fileType: string): MediaFile => ({ id, fileType, name: id });
const files = [file('one', 'image'), file('manual', 'application'), file('two', 'image'), file('x', 'text')];

const OPEN_IMAGE = 'instructions.run.step.annyang.files.image.open';
const CLOSE = 'instructions.run.step.annyang.files.close';

test("Back closes a viewer whose code hasn't come yet", () => {
  const close = vi.fn<() => void>();
  render(<ViewerModal files={files} close={close} />);
  expect(screen.queryByRole('dialog')).toBeNull();
  leaveDialog(topmostDialog(document)!);
  expect(close).toHaveBeenCalledOnce();
});

test('a spoken number opens the file, and the owner hears when it can speak for itself again', async () => {
  const { speech, say } = createStandInSpeech();
  const service = createVoiceCommandService({ speech, getLanguage: () => 'en' });
  service.init();
  let phrasesAfterClose: string[] = [];
  const onViewerClosed = () => {
    phrasesAfterClose = service.getCommands();
  };
  const draw = (props: Partial<MediaFileListProps>) => (
    <VoiceContext value={service}>
      <MediaFileList files={files} onViewerClosed={onViewerClosed} {...props} />
    </VoiceContext>
  );
  const { rerender, unmount } = render(draw({ voiceControlActive: true }));

  act(() => say(`${OPEN_IMAGE} 3`));
  expect(document.getElementById('presentation-modal')).toBeNull();
  act(() => say(`${OPEN_IMAGE} 2`));
  expect((await screen.findByRole('dialog')).getAttribute('aria-label')).toBe('two 2 / 2');
  act(() => say(CLOSE));
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(phrasesAfterClose).not.toContain(CLOSE);
  // Three phrases for each kind of file that is there.
  expect(service.getCommands()).toHaveLength(6);

  rerender(draw({ voiceControlActive: false }));
  expect(service.getCommands()).toEqual([]);
  unmount();
});

test.each([
  ['glasses with two keys show no arrows', { isVuzix: true }, 0, `${OPEN_IMAGE} 2 two`],
  [
    'voice-run glasses name arrows and files by what is said',
    { isVuzix: true, isHmt1: true },
    1,
    `${OPEN_IMAGE} 2`,
  ],
])('the way to the files that have no room: %s', (_, device, arrows, name) => {
  function OnGlasses() {
    return (
      <KitContext value={{ ...use(KitContext), ...device }}>
        <MediaFileList files={files} />
      </KitContext>
    );
  }
  render(<OnGlasses />);
  expect(screen.queryAllByRole('button', { name: /button\.nextPicture$/ })).toHaveLength(arrows);
  expect(screen.getByRole('button', { name })).toBeTruthy();
});

test('a document that the step is to show is shown whole, even if the dialog closes at once; opening its options changes nothing', async () => {
  const changes: FileChanges[] = [];
  function Editor({ range }: { range: number[] }) {
    const [inlineFile, setInlineFile] = useState(range.length > 0 ? 'manual' : '');
    const update = (id: string, change: FileChanges) => {
      changes.push(change);
      if (change.inlineFile !== undefined) setInlineFile(change.inlineFile ? id : '');
    };
    return (
      <MediaFileList
        files={files}
        onUpdateFile={update}
        inlineFile={inlineFile}
        inlineFilePageRange={range}
      />
    );
  }
  const openOptions = async () => {
    fireEvent.click(screen.getByRole('button', { name: 'reusable.medialist.popup.title manual' }));
    const box = await screen.findByRole('checkbox');
    await act(async () => {});
    return box;
  };
  const { unmount } = render(<Editor range={[2, 5]} />);
  await openOptions();
  await vi.waitFor(() => expect(screen.getAllByRole('slider')[0]!.getAttribute('aria-valuemax')).toBe('12'));
  expect(changes).toEqual([]);
  unmount();

  render(<Editor range={[]} />);
  fireEvent.click(await openOptions());
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });
  expect(screen.queryByRole('dialog')).toBeNull();
  await vi.waitFor(() => expect(changes).toEqual([{ inlineFile: true }, { inlineFilePageRange: [1, 12] }]));
});

test.each([1, 5])('a step that shows only page %i of a document can show more again', (page) => {
  const onChange = vi.fn<(changes: FileChanges) => void>();
  render(
    <FileOptions
      file={file('manual', 'application')}
      isInline
      label=""
      rangeText=""
      range={[page, page]}
      pageCount={12}
      onChange={onChange}
      onClose={() => {}}
    />,
  );
  const slider = document.querySelector('.MuiSlider-root')!;
  slider.getBoundingClientRect = () => new DOMRect(0, 0, 110, 4);
  const at = (one: number) => ({ clientX: 10 * (one - 1), buttons: 1, pointerId: 1 });
  fireEvent.pointerDown(slider, at(page));
  fireEvent.pointerMove(document.body, at(8));
  expect(onChange).toHaveBeenLastCalledWith({ inlineFilePageRange: [page, 8] });
});

test.each([
  [{ fileType: 'image', thumbnailId: 'small' }, '/small'],
  [{ fileType: 'image' }, '/own'],
  [{ fileType: 'video', thumbnailId: 'a'.repeat(24) }, `/${'a'.repeat(24)}`],
  [{ fileType: 'video', thumbnailId: 'data:image/png;base64,AA' }, 'data:image/png;base64,AA'],
  [{ fileType: 'video', thumbnailId: 'https://picture' }, '/https://picture'],
  [{ fileType: 'video' }, undefined],
  [{ fileType: 'application', thumbnailId: 'small' }, undefined],
])('the picture of %o', (given, preview) => {
  expect(previewOf({ id: 'own', name: '', ...given }, (id) => `/${id}`)).toBe(preview);
});
