// @vitest-environment happy-dom
import { afterEach, describe, expect, test, vi } from 'vitest';

import type { PdfTextSelection, PdfViewState } from '../../../../protocol/viewers.ts';
import { state } from '../../../../shared/state.ts';
import type { Platform } from '../../../core/platform.ts';
import { testShell } from '../../../testing.tsx';
import type { Topic } from './inStep.ts';
import { keepPdfInStep, type SyncedPage } from './pdfInStep.ts';
import type { Channel } from './syncService.ts';
import { keepVideoInStep } from './videoInStep.ts';

afterEach(() => vi.useRealTimers());
// The test's document lacks this constant.
Object.assign(HTMLMediaElement, { HAVE_METADATA: 1 });

async function receiver(topic: Topic, platform?: Partial<Platform>) {
  const { shell } = await testShell({ platform });
  vi.useFakeTimers();
  const heard = state<ReturnType<Channel['heard']['get']>>(undefined);
  const send = vi.fn<Channel['send']>();
  const life = new AbortController();
  shell.broadcasts.on(`${topic}:syncChanged`, (isOn) => shell.broadcasts.send(`${topic}:syncMode`, isOn));
  return {
    shell,
    life,
    viewing: { channel: { callID: 'call', heard, send } },
    hear: (data: object, comesFirst = false) => heard.set({ method: 'SYNC', data, comesFirst }),
    toggle: () => shell.broadcasts.send(`${topic}:toggleSync`),
    /** The messages that have been sent when `ms` have passed. */
    sentAfter(ms = 5000) {
      vi.advanceTimersByTime(ms);
      return send.mock.calls.map(([, data]) => data);
    },
  };
}

describe('a document', () => {
  /** Five pages, each 80 % of the area's width at zoom 1. */
  async function reader(isLaidOut = true) {
    const own = await receiver('pdfViewer');
    const view = state({ page: 1, pageCount: 5, scale: 1, isLaidOut });
    const shown = { place: { pageNumber: 1, left: 0, top: 800 }, marks: null as PdfTextSelection | null };
    const selected = { text: null as PdfTextSelection | null };
    let areaWidth = 1000;
    let moved = (_isResizing = false) => {};
    const page: SyncedPage = {
      view,
      getLocation: () => shown.place,
      measurePage: (number) =>
        number <= 5 ? { width: 800 * view.get().scale, height: 1000, areaWidth, areaHeight: 500 } : undefined,
      onMove: (tell) => void (moved = (isResizing = false) => tell(isResizing)),
      readSelection: () => selected.text,
      markSelection: (marks) => void (shown.marks = marks),
      scrollTo(place, scale = view.get().scale) {
        shown.place = place;
        view.set({ ...view.get(), scale });
        moved();
      },
    };
    keepPdfInStep(own.shell, own.viewing, own.life.signal)(page);
    const turnTo = (pageNumber: number, scale?: number) =>
      page.scrollTo({ pageNumber, left: 0, top: 800 }, scale);
    const widenTo = (width: number) => {
      areaWidth = width;
      moved(true);
    };
    return { ...own, view, shown, selected, turnTo, widenTo, moved: () => moved() };
  }
  const third = {
    page: 3,
    scrollX: 5,
    scrollY: 400,
    viewportX: 0.5,
    selection: { index: 2, coords: [[1, 2, 3, 4]] },
  };

  test('a burst of moves is told once, half a second after the last', async () => {
    const { turnTo, sentAfter } = await reader();
    turnTo(2);
    sentAfter(300);
    turnTo(3);
    expect(sentAfter(499)).toEqual([]);
    expect(sentAfter(1)).toEqual([
      { page: 3, zoom: 1, scrollX: 0, scrollY: 800, viewportX: 0.8, viewportY: 2, ratio: 2, selection: null },
    ]);
  });

  test('it follows at the same share of the width, from whatever zoom, and sends nothing back', async () => {
    const { hear, turnTo, view, shown, moved, sentAfter } = await reader();
    turnTo(1, 2);
    hear(third);
    expect(view.get().scale).toBe(0.6);
    expect(shown).toEqual({ place: { pageNumber: 3, left: 5, top: 400 }, marks: third.selection });
    sentAfter(1000);
    moved();
    expect(sentAfter()).toEqual([]);
  });

  test('a page turned just as another’s move shows is told, too', async () => {
    const { hear, turnTo, sentAfter } = await reader();
    hear(third);
    sentAfter(100);
    turnTo(5);
    expect(sentAfter()).toMatchObject([{ page: 5 }]);
  });

  test('selected text sends no page back to whoever turns the next, and hides no mark of theirs', async () => {
    const { hear, selected, moved, shown, sentAfter } = await reader();
    selected.text = { index: 0, coords: [[5, 6, 7, 8]] };
    moved();
    expect(sentAfter()).toMatchObject([{ page: 1, selection: selected.text }]);
    hear(third);
    expect([sentAfter().length, shown.marks]).toEqual([1, third.selection]);
  });

  test('of two pages turned at the same moment, both end on the same', async () => {
    const turned = async (comesFirst: boolean, hearsAfter: number) => {
      const { hear, turnTo, sentAfter } = await reader();
      turnTo(2);
      sentAfter(500 + hearsAfter);
      hear(third, comesFirst);
      return sentAfter().map((sent) => sent as PdfViewState);
    };
    expect(await turned(true, 300)).toMatchObject([{ page: 2 }, { page: 3, selection: third.selection }]);
    expect(await turned(false, 300)).toMatchObject([{ page: 2 }]);
    expect(await turned(true, 600)).toMatchObject([{ page: 2 }]);
  });

  test('switched off it neither follows nor tells; switched on it catches up in silence', async () => {
    const { hear, toggle, turnTo, shown, sentAfter } = await reader();
    toggle();
    turnTo(2);
    hear(third);
    expect(shown.place.pageNumber).toBe(2);
    toggle();
    expect([shown.place.pageNumber, sentAfter()]).toEqual([3, []]);
  });

  test('who comes back to the call is told the page, unless nobody has turned any', async () => {
    const { hear, shell, sentAfter } = await reader();
    const comeBack = () =>
      shell.broadcasts.send('callControl:userReconnected', { callID: 'call', id: 'kim', participants: [] });
    comeBack();
    expect(sentAfter()).toEqual([]);
    hear(third);
    comeBack();
    expect(sentAfter()).toMatchObject([{ page: 3 }]);
  });

  test('who joins is told the page as it was shown, not as it lies in a window that was widened since', async () => {
    const { hear, shell, widenTo, sentAfter } = await reader();
    hear(third);
    sentAfter(1000);
    widenTo(2000);
    shell.broadcasts.send('callControl:userJoined', {
      callID: 'call',
      id: 'kim',
      name: 'Kim',
      participants: [],
    });
    expect(sentAfter(500)).toMatchObject([third]);
    // Another member tells the same. If each answered the others, a large call would send a thousand messages.
    hear(third, true);
    expect(sentAfter()).toHaveLength(1);
  });

  test.each([
    ['an older page of the others gives way', 20_000, 2],
    ['a newer one stays', 3000, 3],
  ])('to a page that was turned on a dead line %s', async (_, age, page) => {
    const { hear, shell, turnTo, shown, sentAfter } = await reader();
    turnTo(2);
    sentAfter(10_000);
    shell.app.trigger('register');
    expect(sentAfter(0)).toMatchObject([{ page: 2 }, { page: 2 }]);
    hear({ ...third, age });
    expect(shown.place.pageNumber).toBe(page);
  });

  test('what was turned while it loaded shows once it is there', async () => {
    const { hear, view, shown } = await reader(false);
    hear(third);
    view.set({ ...view.get(), isLaidOut: true });
    expect(shown.place.pageNumber).toBe(3);
  });

  test.each([undefined, 0, 1.5, '2', 6])(
    'a SYNC for page %s is dropped, and the viewer goes on',
    async (page) => {
      const { hear, turnTo, shown, sentAfter } = await reader();
      hear({ ...third, page });
      expect(shown.place.pageNumber).toBe(1);
      turnTo(2);
      expect(sentAfter()).toMatchObject([{ page: 2 }]);
    },
  );

  test('a closed viewer sends and follows no more', async () => {
    const { hear, turnTo, life, shown, sentAfter } = await reader();
    turnTo(2);
    life.abort();
    hear(third);
    expect([shown.place.pageNumber, sentAfter()]).toEqual([2, []]);
  });
});

describe('a video', () => {
  async function watcher(platform?: Partial<Platform>) {
    const own = await receiver('videosession', platform);
    const facts = { paused: true, readyState: 1, error: null as object | null };
    const video = document.createElement('video');
    const raise = (event: string) => video.dispatchEvent(new Event(event));
    Object.defineProperties(video, {
      paused: { get: () => facts.paused },
      readyState: { get: () => facts.readyState },
      error: { get: () => facts.error },
    });
    video.play = async () => void ((facts.paused = false), raise('play'));
    video.pause = () => void ((facts.paused = true), raise('pause'));
    const reach = (time: number, event: string) => {
      video.currentTime = time;
      raise(event);
    };
    const audioAsked = vi.fn<() => void>();
    own.shell.broadcasts.on('conference:audio:reconnect', audioAsked);
    keepVideoInStep(own.shell, own.viewing, video, own.life.signal);
    return { ...own, video, facts, raise, reach, audioAsked };
  }

  test('its first frame is no news; playing is told with the position that it has by then', async () => {
    const { video, reach, sentAfter } = await watcher();
    reach(0.1, 'seeking');
    expect(sentAfter()).toEqual([]);
    await video.play();
    reach(0.6, 'timeupdate');
    expect(sentAfter(500)).toEqual([{ timestamp: 0.6, state: 'play' }]);
    reach(20, 'timeupdate');
    reach(0.1, 'seeking');
    expect(sentAfter().at(-1)).toEqual({ timestamp: 0.1, state: 'play' });
  });

  test('it follows, and events that come late on a slow phone send nothing back', async () => {
    const { video, hear, raise, sentAfter } = await watcher({ android: true });
    hear({ timestamp: 12, state: 'play' });
    expect([video.currentTime, video.paused]).toEqual([12, false]);
    sentAfter(2000);
    raise('playing');
    hear({ timestamp: 0, state: 'rewind' });
    expect([video.paused, sentAfter()]).toEqual([false, []]);
    hear({ timestamp: 0, state: 'pause' });
    expect([video.currentTime, video.paused, sentAfter()]).toEqual([0.001, true, []]);
  });

  test('paused just as another’s move shows, it pauses for all; one that may not play stops nobody', async () => {
    const { video, hear, raise, sentAfter } = await watcher();
    hear({ timestamp: 12, state: 'play' });
    sentAfter(100);
    video.pause();
    expect(sentAfter()).toEqual([{ timestamp: 12, state: 'pause' }]);
    video.play = () => Promise.reject(new Error('NotAllowedError'));
    hear({ timestamp: 20, state: 'play' });
    raise('seeking');
    expect(sentAfter()).toHaveLength(1);
  });

  test('where the browser refuses its sound, it follows in silence until the next press', async () => {
    const { video, hear, sentAfter } = await watcher();
    const { play } = video;
    video.play = async () => {
      if (!video.muted) throw new DOMException('', 'NotAllowedError');
      await play.call(video);
    };
    hear({ timestamp: 12, state: 'play' });
    await vi.advanceTimersByTimeAsync(0);
    expect([video.paused, video.muted]).toEqual([false, true]);
    Object.assign(navigator, { userActivation: { isActive: true } });
    window.dispatchEvent(new Event('click'));
    expect(sentAfter(1000)).toEqual([]);
    expect([video.paused, video.muted]).toEqual([false, false]);
  });

  test.each([
    ['loads late', { readyState: 0 }],
    ['broke off', { error: {} }],
  ])('a video that %s takes nobody back, and joins where the others are by then', async (_, trouble) => {
    const { shell, video, facts, hear, raise, sentAfter } = await watcher();
    Object.assign(facts, trouble);
    hear({ timestamp: 12, state: 'play' });
    shell.broadcasts.send('callControl:userReconnected', { callID: 'call', id: 'kim', participants: [] });
    expect(sentAfter(3000)).toEqual([]);
    Object.assign(facts, { readyState: 1, error: null });
    raise('loadedmetadata');
    expect([video.currentTime, video.paused]).toEqual([15, false]);
  });

  test('a move that waited for a line leads to where the others are by now, and the next one counts, too', async () => {
    const { video, hear } = await watcher();
    hear({ timestamp: 12, state: 'play', age: 500, late: 20_000 });
    expect(video.currentTime).toBe(32);
    hear({ timestamp: 33, state: 'play', age: 21_000 });
    expect(video.currentTime).toBe(33);
  });

  test('when somebody joins, a video jumps for nobody, and one that stands behind takes nobody back', async () => {
    const { shell, video, hear, sentAfter } = await watcher();
    hear({ timestamp: 12, state: 'play' });
    video.currentTime = 12.3;
    hear({ timestamp: 12, state: 'play' });
    expect(video.currentTime).toBe(12.3);
    sentAfter(60_000);
    shell.broadcasts.send('callControl:userJoined', {
      callID: 'call',
      id: 'kim',
      name: 'Kim',
      participants: [],
    });
    expect(sentAfter(500)).toEqual([{ timestamp: 72.5, state: 'play' }]);
  });

  test('switched on again it jumps to where the others are, and says so once', async () => {
    const { video, hear, toggle, sentAfter } = await watcher();
    toggle();
    hear({ timestamp: 12, state: 'play' });
    expect([video.paused, sentAfter(2000)]).toEqual([true, []]);
    toggle();
    expect(sentAfter()).toEqual([{ timestamp: 14.5, state: 'play' }]);
  });

  test('the iOS app mutes it, and asks for the sound to be taken off the call', async () => {
    const { video, raise, audioAsked } = await watcher({ iOSApp: true });
    raise('volumechange');
    expect(audioAsked).toHaveBeenCalledOnce();
    expect(video.muted).toBe(true);
  });
});
