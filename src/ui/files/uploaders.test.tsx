// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { SocketEvents } from '../../protocol/contract.ts';
import type { MediaFile } from '../../protocol/files.ts';
import { events } from '../../shared/events.ts';
import { outliveDeadConnections } from '../../shared/requests/deadConnections.ts';
import { state } from '../../shared/state.ts';
import { KitContext, plainKit, type Kit } from '../kit.ts';
import { AvatarDropzone } from './AvatarDropzone.tsx';
import { FileDropzone } from './FileDropzone.tsx';
import { RunningUploadsContext, useRunningUploads } from './runningUploads.ts';

/** A request whose progress and end the test decides. */
class FakeRequest extends EventTarget {
  static sent: FakeRequest[] = [];
  upload = new EventTarget();
  status = 0;
  response: unknown = null;
  headers: Record<string, string> = {};
  form!: FormData;
  isAborted = false;
  open() {}
  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }
  send(form: FormData) {
    this.form = form;
    FakeRequest.sent.push(this);
  }
  abort() {
    this.isAborted = true;
    this.end(0);
  }
  progress(loaded: number) {
    this.upload.dispatchEvent(Object.assign(new Event('progress'), { loaded, total: 200 }));
  }
  end(status: number, response: unknown = null) {
    Object.assign(this, { status, response });
    this.dispatchEvent(new Event('loadend'));
  }
}

const notify = vi.fn<Kit['notify']>();
const isLineUp = state(true);
const kit: Kit = {
  ...plainKit,
  server: 'https://server',
  isLineUp,
  getToken: () => 'secret',
  uploadRules: { documents: { mimeTypes: ['application/pdf'], maxSize: 5 }, maxFileSize: 5 },
  notify,
};
const target = {
  url: 'https://server/api/files/',
  wantedMimeTypes: ['application/pdf'],
  additionalMetadata: { instructionId: null },
};

const pdf = (name: string) => new File(['x'], name, { type: 'application/pdf' });
const choose = (...names: string[]) =>
  act(async () => {
    const files = names.map(pdf);
    fireEvent.change(document.querySelector('input[type=file]')!, { target: { files } });
  });
const answerOf = (name: string) => ({ _id: name, filename: name, contentType: 'application/pdf' });
const rows = () => screen.queryAllByRole('progressbar').map((row) => row.getAttribute('aria-label'));

beforeEach(() => {
  FakeRequest.sent = [];
  notify.mockReset();
  vi.stubGlobal('XMLHttpRequest', FakeRequest);
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const added = vi.fn<(file: MediaFile) => void>();

/** Keeps its list the way editors do: each file is added to the list as it was drawn last. */
function Editor() {
  const [files, setFiles] = useState<MediaFile[]>([]);
  const add = (file: MediaFile) => {
    added(file);
    setFiles([...files, file]);
  };
  return (
    <KitContext value={kit}>
      <FileDropzone {...target} files={files} onAddFile={add} />
      <output>{files.map(({ name }) => name).join()}</output>
    </KitContext>
  );
}

test('files sent at once all arrive, in the order of the choice, and a refusal takes only its own', async () => {
  render(<Editor />);
  await choose('a.pdf', 'b.pdf', 'c.pdf');
  const [a, b, c] = FakeRequest.sent;
  expect([...a!.form.keys()]).toEqual(['file', 'sendFile', 'additionalMetadata']);
  expect(a!.form.get('additionalMetadata')).toBe('{"instructionId":null}');
  expect(a!.headers.authorization).toBe('Bearer secret');

  act(() => b!.progress(50));
  expect(screen.getByText('25%')).toBeTruthy();
  await act(async () => b!.end(500));
  expect(rows()).toEqual(['a.pdf', 'c.pdf']);
  expect(notify).toHaveBeenCalledExactlyOnceWith('b.pdf: reusable.dropzone.error.serverError', 'error');

  await act(async () => c!.end(200, answerOf('c.pdf')));
  await act(async () => a!.end(200, answerOf('a.pdf')));
  expect(screen.getByRole('status').textContent).toBe('a.pdf,c.pdf');
  expect(rows()).toEqual([]);
});

test('a file whose line is lost goes out again over the next one', async () => {
  render(<Editor />);
  await choose('a.pdf');
  await act(async () => {
    isLineUp.set(false);
    FakeRequest.sent[0]!.end(0);
  });
  expect([FakeRequest.sent.length, rows()]).toEqual([1, ['a.pdf']]);
  await act(async () => isLineUp.set(true));
  await act(async () => FakeRequest.sent[1]!.end(200, answerOf('a.pdf')));
  expect(screen.getByRole('status').textContent).toBe('a.pdf');
  expect(notify).not.toHaveBeenCalled();
});

test('many files take turns, so that the page can still ask the server for other things', async () => {
  render(<Editor />);
  await choose('1', '2', '3', '4', '5', '6');
  expect(FakeRequest.sent).toHaveLength(4);
  await act(async () => FakeRequest.sent[0]!.end(413));
  expect(FakeRequest.sent).toHaveLength(5);
  cleanup();
  await act(async () => {});
  expect(FakeRequest.sent).toHaveLength(5);
});

test('whoever leaves the editor takes the uploads along', async () => {
  added.mockReset();
  const { unmount } = render(<Editor />);
  await choose('a.pdf');
  unmount();
  await act(async () => {});
  expect(FakeRequest.sent[0]!.isAborted).toBe(true);
  expect([added, notify].map(({ mock }) => mock.calls)).toEqual([[], []]);
});

test('a connection that carries nothing any more ends, and so does the next one; then one press sends it again', async () => {
  vi.useFakeTimers();
  render(<Editor />);
  await choose('a.pdf');
  act(() => FakeRequest.sent[0]!.progress(100));
  await act(() => vi.advanceTimersByTimeAsync(65_000));
  expect([FakeRequest.sent.length, notify.mock.calls.length]).toEqual([2, 0]);
  await act(() => vi.advanceTimersByTimeAsync(65_000));
  expect([FakeRequest.sent.length, notify.mock.calls.length]).toEqual([2, 1]);
  vi.useRealTimers();
  await act(async () => screen.getByRole('button', { name: 'general.button.tryAgain: a.pdf' }).click());
  await act(async () => FakeRequest.sent[2]!.end(200, answerOf('a.pdf')));
  expect([screen.getByRole('status').textContent, rows()]).toEqual(['a.pdf', []]);
});

test('a server may look through a file for minutes before it answers', async () => {
  vi.useFakeTimers();
  render(<Editor />);
  await choose('a.pdf');
  act(() => FakeRequest.sent[0]!.progress(200));
  FakeRequest.sent[0]!.upload.dispatchEvent(new Event('load'));
  await act(() => vi.advanceTimersByTimeAsync(170_000));
  vi.useRealTimers();
  await act(async () => FakeRequest.sent[0]!.end(200, answerOf('a.pdf')));
  expect([FakeRequest.sent.length, screen.getByRole('status').textContent]).toEqual([1, 'a.pdf']);
});

test('what hangs on a lost line goes out again seconds after its return, and what moves goes on', async () => {
  vi.useFakeTimers();
  const socket = events<SocketEvents>();
  outliveDeadConnections(socket);
  render(<Editor />);
  await choose('a.pdf', 'b.pdf');
  socket.send('disconnect', 'ping timeout');
  socket.send('connect');
  act(() => FakeRequest.sent[1]!.progress(100));
  await act(() => vi.advanceTimersByTimeAsync(11_000));
  expect(FakeRequest.sent.map(({ isAborted }) => isAborted)).toEqual([true, false, false]);
  vi.useRealTimers();
});

test('a single picture: one upload at a time, handed over as the editor wants it', async () => {
  const add = vi.fn<(file: unknown) => void>();
  const frame = { width: 126, height: 126, onRemove: () => {} };
  const draw = (isRaw: boolean) => (
    <KitContext value={kit}>
      {isRaw ? (
        <AvatarDropzone {...target} {...frame} rawFile onAdd={add} />
      ) : (
        <AvatarDropzone {...target} {...frame} onAdd={add} />
      )}
    </KitContext>
  );
  const { rerender } = render(draw(true));
  await choose('a.pdf', 'b.pdf');
  expect(FakeRequest.sent).toHaveLength(1);
  expect(document.querySelector('input[type=file]')).toBeNull();
  await act(async () => FakeRequest.sent[0]!.end(200, answerOf('a.pdf')));
  expect(add).toHaveBeenCalledWith(answerOf('a.pdf'));

  rerender(draw(false));
  await choose('c.pdf');
  await act(async () => FakeRequest.sent[1]!.end(200, answerOf('c.pdf')));
  expect(add).toHaveBeenLastCalledWith(expect.objectContaining({ id: 'c.pdf', fileType: 'application' }));
});

test.each([
  [200, true],
  [500, false],
])(
  "an editor's upload outlives its closed card, and a save waits for its end: %i",
  async (status, arrives) => {
    const uploads = renderHook(useRunningUploads).result.current;
    const onAddFile = vi.fn<(file: MediaFile) => void>();
    const card = (isOpen: boolean) => (
      <KitContext value={kit}>
        <RunningUploadsContext value={uploads}>
          {isOpen && <FileDropzone {...target} place="first" files={[]} onAddFile={onAddFile} />}
        </RunningUploadsContext>
      </KitContext>
    );
    const { rerender } = render(card(true));
    await choose('a.pdf');
    rerender(card(false));
    rerender(card(true));
    expect(rows()).toEqual(['a.pdf']);

    rerender(card(false));
    const waited = uploads.haveArrived();
    await act(async () => FakeRequest.sent[0]!.end(status, answerOf('a.pdf')));
    expect(await waited).toBe(arrives);
    expect(onAddFile).toHaveBeenCalledTimes(arrives ? 1 : 0);
  },
);

test('a save sends again what got no answer, unless its place was deleted', async () => {
  const { list, run, haveArrived, giveUp } = renderHook(useRunningUploads).result.current;
  const retry = vi.fn(() => run(async () => false));
  list.set([{ key: 1, place: 'step', name: 'a.pdf', progress: 0, retry }]);
  expect(await haveArrived()).toBe(false);
  act(() => giveUp('step'));
  expect(await haveArrived()).toBe(true);
  expect(retry).toHaveBeenCalledOnce();
});

test('a save that waits for a file goes on once its place is deleted, and the file is sent no further', async () => {
  const uploads = renderHook(useRunningUploads).result.current;
  render(
    <KitContext value={kit}>
      <RunningUploadsContext value={uploads}>
        <FileDropzone {...target} place="step" files={[]} onAddFile={added} />
      </RunningUploadsContext>
    </KitContext>,
  );
  await choose('film.pdf');
  const waited = uploads.haveArrived();
  await act(async () => uploads.giveUp('step'));
  expect([FakeRequest.sent[0]!.isAborted, await waited]).toEqual([true, true]);
  expect(notify).not.toHaveBeenCalled();
});
