// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { lazy, Suspense } from 'react';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';

import { state } from '../../shared/state.ts';
import { DialogWindow } from '../dialogs/DialogWindow.tsx';
import { KitContext, plainKit, type Kit } from '../kit.ts';
import { createStandInSpeech } from '../voice/standInSpeech.ts';
import { VoiceContext } from '../voice/useVoice.ts';
import { createVoiceCommandService } from '../voice/voiceCommandService.ts';
import type { MediaItem } from './mediaItem.ts';
import MediaViewer, { type MediaViewerProps } from './MediaViewer.tsx';
import type { PdfPage, PdfView } from './pdfPage/pdfPage.ts';
import { englishWords, Toolbar } from './pdfPage/Toolbar.tsx';
import { VideoViewer } from './VideoViewer.tsx';

const picture: MediaItem = { _id: 'p1', contentType: 'image/png', filename: 'Pump.png' };
const video: MediaItem = { id: 'v1', fileType: 'video', name: 'Wheel.mp4' };
const manual: MediaItem = { customSrc: 'https://server/files/a b?c&d=1', fileType: 'application' };

/** What the test DOM offers to steer it. Its frames get an empty page. */
interface TestWindow extends Window {
  happyDOM: {
    setURL(address: string): void;
    waitUntilComplete(): Promise<void>;
    settings: {
      enableIframePageLoading: boolean;
      disableIframePageLoading: boolean;
      fetch: { interceptor: object };
    };
  };
}
const { happyDOM } = window as unknown as TestWindow;
happyDOM.setURL('https://server/');
Object.assign(happyDOM.settings, { enableIframePageLoading: true, disableIframePageLoading: false });
happyDOM.settings.fetch.interceptor = {
  beforeAsyncRequest: async ({ window }: { window: { Response: typeof Response } }) =>
    new window.Response(''),
};

const speech = createStandInSpeech();
const voice = createVoiceCommandService({ speech: speech.speech, getLanguage: () => 'en' });
const notify = vi.fn();
const close = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  voice.init();
});
afterEach(() => {
  cleanup();
  voice.stop();
});

function show(props: Partial<MediaViewerProps>, kit: Partial<Kit> = {}) {
  const facts: Kit = {
    ...plainKit,
    t: (key) => key.replace(/.*\./, ''),
    server: 'https://server',
    notify,
    ...kit,
  };
  const draw = (more: Partial<MediaViewerProps> = {}) => (
    <VoiceContext value={voice}>
      <KitContext value={facts}>
        <MediaViewer files={[picture, video, manual]} close={close} {...props} {...more} />
      </KitContext>
    </VoiceContext>
  );
  const { rerender } = render(draw());
  return { change: (more: Partial<MediaViewerProps>) => rerender(draw(more)) };
}

const address = (selector: string) => document.querySelector(selector)?.getAttribute('src');

it('goes round in both directions, by keys and buttons', () => {
  show({});
  expect(address('img')).toBe('https://server/api/files/get/p1');
  fireEvent.keyDown(document, { key: 'ArrowLeft' });
  expect(address('iframe')).toBe(
    `https://server/components/3rdParty/pdfjs/web/viewer.html?file=${encodeURIComponent(manual.customSrc!)}`,
  );
  fireEvent.click(screen.getByRole('button', { name: 'next' }));
  fireEvent.keyDown(document, { key: 'ArrowRight' });
  expect(address('video')).toBe('https://server/api/files/get/v1');
  fireEvent.keyDown(screen.getByRole('slider'), { key: 'ArrowRight' });
  expect(address('video')).toBeDefined();
  fireEvent.keyDown(document, { key: 'Escape' });
  expect(close).toHaveBeenCalledOnce();
});

it.each([
  ['beside the video', '.media-viewer', 0, 1],
  ['on the video', 'video', 0, 0],
  ['that ends a drag', '.media-viewer', 40, 0],
])('a click %s', (_, selector, way, closings) => {
  show({ index: 1 });
  const target = document.querySelector(selector)!;
  fireEvent.pointerDown(target, { clientX: 10, clientY: 10 });
  fireEvent.click(target, { clientX: 10 + way, clientY: 10 });
  expect(close).toHaveBeenCalledTimes(closings);
});

it('leaves the keys of phones and glasses alone', () => {
  show({}, { isDesktopBrowser: false });
  fireEvent.keyDown(document, { key: 'ArrowRight' });
  fireEvent.keyDown(document, { key: 'Escape' });
  expect(address('img')).toBeDefined();
  expect(close).not.toHaveBeenCalled();
});

it.each([
  ['keys', {}],
  ['a voice', { isHmt1: true }],
])('on glasses with %s an enlarged picture can be moved', async (_, glasses) => {
  show({}, { isVuzix: true, isDesktopBrowser: false, ...glasses });
  const place = () => document.querySelector<HTMLElement>('.image-viewer-content')!.style.transform;
  expect(screen.queryByRole('button', { name: /scroll/ })).toBeNull();

  fireEvent.click(screen.getByRole('button', { name: 'zoomIn' }));
  const down = await screen.findByRole('button', { name: /scrollDown/ });
  await vi.waitFor(() => expect(place()).toContain('scale(1.5)'));
  const before = place();
  fireEvent.click(down);
  await vi.waitFor(() => expect(place()).not.toBe(before));
});

it('offers no way on from a single file', () => {
  show({ files: [picture], voiceControlActive: true });
  expect(screen.queryByRole('button', { name: 'next' })).toBeNull();
  expect(voice.getCommands()).toEqual(['close', 'zoomIn', 'zoomOut', 'reset']);
});

it('answers to the phrases of what it shows, and gives them back', () => {
  const below = vi.fn();
  voice.add({ next: below });
  const { change } = show({});
  expect(voice.getCommands()).toEqual(['next']);

  change({ voiceControlActive: true });
  expect(voice.getCommands()).toEqual(['close', 'next', 'previous', 'zoomIn', 'zoomOut', 'reset']);
  act(() => speech.say('previous'));
  expect(address('iframe')).toBeDefined();
  // The document's own phrases, the zoom among them, survive those of the viewer around it.
  expect(voice.getCommands()).toEqual(
    expect.arrayContaining(['nextPage', 'goToPage*index', 'zoomIn', 'zoomOut', 'resetZoom', 'close']),
  );
  act(() => speech.say('next'));
  expect(address('img')).toBeDefined();
  expect(below).not.toHaveBeenCalled();

  change({ voiceControlActive: false });
  expect(voice.getCommands()).toEqual([]);
});

it.each<[string, () => void]>([
  ['another dialog covers it', () => void render(<DialogWindow>Tara is calling.</DialogWindow>)],
  ['its own dialog makes way', () => void document.querySelector('.media-viewer')!.toggleAttribute('inert')],
])('pauses a video when %s', async (_, cover) => {
  show({ files: [video] });
  const pause = vi.spyOn(document.querySelector('video')!, 'pause');
  cover();
  await vi.waitFor(() => expect(pause).toHaveBeenCalled());
});

it('keeps the video running when its owner draws again', () => {
  const load = vi.spyOn(HTMLMediaElement.prototype, 'load');
  const { change } = show({ index: 1 });
  const player = document.querySelector('video');
  load.mockClear();
  change({ files: [picture, { ...video }] });
  expect(document.querySelector('video')).toBe(player);
  expect(load).not.toHaveBeenCalled();
});

it('plays a video in the page only, though late code beside it makes React throw the first one away', async () => {
  const made = vi.spyOn(document, 'createElement');
  const playing = () =>
    made.mock.results
      .map(({ value }) => value)
      .filter((element) => element instanceof HTMLVideoElement && element.src);
  let arrive = () => {};
  const code = new Promise<void>((resolve) => (arrive = resolve));
  const Late = lazy(() => code.then(() => ({ default: () => 'late' })));
  render(
    <Suspense>
      <VideoViewer src="https://server/wheel.mp4" />
      <Late />
    </Suspense>,
  );
  expect(playing()).toEqual([]);
  arrive();
  await screen.findByText('late');
  expect(playing()).toEqual([document.querySelector('video')]);
  cleanup();
  expect(playing()).toEqual([]);
});

it('loads a video that has failed again when somebody wants to play it', () => {
  render(<VideoViewer src="https://server/wheel.mp4" />);
  const element = document.querySelector('video')!;
  const load = vi.spyOn(element, 'load');
  const press = () => fireEvent.click(element);
  press();
  expect(load).not.toHaveBeenCalled();
  fireEvent.error(element);
  press();
  expect(load).toHaveBeenCalledOnce();
});

it('opens documents in the page that an app brings along', () => {
  const { href } = location;
  happyDOM.setURL('https://app/widgets/index.html#/instructions/run/1');
  onTestFinished(() => happyDOM.setURL(href));
  show({ files: [manual] });
  expect(address('iframe')).toMatch(/^\.\.\/components\/3rdParty\/pdfjs\/web\/viewer\.html\?file=https/);
});

it('shows the sample in place of every document on a developer’s machine', () => {
  show({ files: [manual] }, { server: 'http://localhost:8080' });
  expect(address('iframe')).toMatch(
    /viewer\.html\?file=\.\.\/\.\.\/\.\.\/\.\.\/static\/assets\/files\/sample\.pdf$/,
  );
});

/** Stands in for the page in the frame that is shown. */
async function loadPdfPage() {
  const frame = document.querySelector('iframe')!;
  await happyDOM.waitUntilComplete();
  const pdfPage = {
    view: state<PdfView>({ page: 1, pageCount: 2, scale: 1, isLaidOut: true }),
    setWords: vi.fn(),
    download: vi.fn(),
    print: vi.fn(),
    showPage: vi.fn(),
    openAgain: vi.fn(),
    setFileName: vi.fn(),
    setSaver: vi.fn(),
  };
  const { download, print } = pdfPage;
  Object.assign(frame.contentWindow!, { pdfPage });
  fireEvent.load(frame);
  return { pdfPage, download, print };
}

it('lets nobody save or print a document that may only be read', async () => {
  show({ files: [manual], disablePDFDownload: true });
  const { pdfPage, download, print } = await loadPdfPage();

  pdfPage.download();
  pdfPage.print();
  expect(notify.mock.calls).toEqual([
    ['pdfdownloaderror', 'error', { edge: 'top' }],
    ['pdfdownloaderror', 'error', { edge: 'top' }],
  ]);
  expect(download).not.toHaveBeenCalled();
  expect(print).not.toHaveBeenCalled();

  speech.say('goToPage 2');
  expect(pdfPage.showPage.mock.calls).toEqual([[2]]);
});

it('tells of a document that cannot be loaded as a picture does', async () => {
  show({ files: [manual] });
  const { view } = (await loadPdfPage()).pdfPage;
  const hear = vi.fn();
  document.querySelector('iframe')!.addEventListener('error', hear);
  act(() => view.set({ ...view.get(), failure: 'unreadable' }));
  expect(hear).toHaveBeenCalledOnce();
});

it('shows what was opened without a line once that is back', async () => {
  const isLineUp = state(false);
  const comeBack = () => act(() => isLineUp.set(true));
  show({ files: [picture] }, { isLineUp });
  fireEvent.error(screen.getByRole('img'));
  expect(screen.getByText('tryAgain').isConnected).toBe(true);
  comeBack();
  expect(address('img')).toBe('https://server/api/files/get/p1');

  cleanup();
  isLineUp.set(false);
  show({ files: [video] }, { isLineUp });
  const load = vi.spyOn(HTMLMediaElement.prototype, 'load');
  fireEvent.error(document.querySelector('video')!);
  comeBack();
  expect(load).toHaveBeenCalledOnce();

  cleanup();
  isLineUp.set(false);
  show({ files: [manual] }, { isLineUp });
  // In place of the page the browser says that it can't reach it.
  fireEvent.load(document.querySelector('iframe')!);
  expect(address('iframe')).toBeUndefined();
  comeBack();
  const { view, ...page } = (await loadPdfPage()).pdfPage;
  isLineUp.set(false);
  act(() => view.set({ ...view.get(), failure: 'unreadable' }));
  comeBack();
  expect(page.openAgain).toHaveBeenCalledOnce();
});

it.each([
  ['unreadable', 1],
  ['locked', 0],
] as const)('a document that is %s can be asked for again %d times', (failure, tries) => {
  const view = state<PdfView>({ page: 0, pageCount: 0, scale: 1, isLaidOut: false, failure });
  const openAgain = vi.fn(async () => view.set({ ...view.get(), failure: undefined }));
  render(<Toolbar pdfPage={{ view, openAgain } as unknown as PdfPage} words={state(englishWords)} />);
  act(() => screen.queryByRole('button', { name: 'Try again' })?.click());
  expect([openAgain.mock.calls.length, screen.queryAllByRole('toolbar').length]).toEqual([tries, tries]);
});

it.each([
  [{ isHmt1: true, isVuzix: true }, 8],
  [{}, 10],
])('shows what can be said about a document (%o)', (device, count) => {
  show({ files: [manual] }, device);
  expect(document.querySelectorAll('.voice-command-chip')).toHaveLength(count);
});
