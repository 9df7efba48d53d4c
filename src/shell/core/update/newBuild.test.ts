// @vitest-environment happy-dom
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { askBeforeReload } from '../askBeforeReload.ts';
import type { BroadcastMessages } from '../broadcasts.ts';
import { settle } from '../fakes.ts';
import { createDialogs } from '../overlays/dialogs.ts';
import { createLateCode } from './lateCode.ts';
import { offerNewBuild } from './newBuild.tsx';

afterEach(() => void vi.restoreAllMocks());

const pageOf = (build: string) => `<script type="module" src="/assets/shell-${build}.js"></script>`;

/** A page of the build "old", and what its server holds now. */
async function setUp(served: string | Error) {
  document.head.innerHTML = pageOf('old');
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    if (served instanceof Error) throw served;
    return new Response(served);
  });
  const broadcasts = events<BroadcastMessages>();
  const dialogs = createDialogs({ android: false, iOS: false, vuzix: false });
  const call = { id: '' };
  const said: string[] = [];
  const lateCode = createLateCode(
    {
      broadcasts,
      dialogs,
      callControl: { getCallID: () => call.id },
      logger: { error() {} },
      toast: {
        show({ text }) {
          said.push(text);
          return () => {};
        },
      },
    },
    async () => ({ offerNewBuild }),
  );
  broadcasts.send('application:started');
  await settle();
  return {
    call,
    dialogs,
    said,
    offers: () => dialogs.open.get().filter(({ options }) => options.plain).length,
    async reloadIfOutdated() {
      lateCode.reloadIfOutdated(new Error('Not found'));
      await settle();
    },
    async press() {
      lateCode.fail(new Error('Not found'));
      await settle();
    },
    hangUp() {
      call.id = '';
      broadcasts.send('callControl:callEnded', 'callEnded');
    },
  };
}

it.each([
  ['a newer build', pageOf('new'), 1, []],
  ['the same build', pageOf('old'), 0, ['general.label.systemNotReachable']],
  ['the page of some hotspot', '<h1>Accept our terms</h1>', 0, ['general.label.systemNotReachable']],
  ['nothing', new Error('No line'), 0, ['general.label.systemNotReachable']],
])('what does not open is explained by what the server holds: %s', async (_, served, offers, words) => {
  const page = await setUp(served);
  await page.press();
  await page.press();
  expect([page.offers(), [...new Set(page.said)]]).toEqual([offers, words]);
});

it('waits for the end of a call, and for a form in which something stands', async () => {
  const { call, dialogs, hangUp, offers, press } = await setUp(pageOf('new'));
  dialogs.show(() => null, {}).catch(() => {});
  const [report] = dialogs.open.get();
  dialogs.setBegun(report!.id, true);
  call.id = 'c1';
  await press();
  hangUp();
  expect(offers()).toBe(0);
  report!.cancel();
  expect(offers()).toBe(1);

  // An offer that a hang-up closes was not answered.
  dialogs.cancelAll();
  await settle();
  expect(offers()).toBe(1);
  dialogs.open.get()[0]!.cancel('escapeKeyDown');
  await settle();
  expect(offers()).toBe(0);
});

it('loads anew by itself where others wait for the page, but over no form in which something stands', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue();
  const same = await setUp(pageOf('old'));
  await same.reloadIfOutdated();
  expect(reload).not.toHaveBeenCalled();

  const { dialogs, reloadIfOutdated } = await setUp(pageOf('new'));
  dialogs.show(() => null, {}).catch(() => {});
  const [report] = dialogs.open.get();
  dialogs.setBegun(report!.id, true);
  await reloadIfOutdated();
  expect(reload).not.toHaveBeenCalled();
  report!.cancel();
  await reloadIfOutdated();
  expect(reload).toHaveBeenCalledOnce();

  // The page has just been reloaded.
  vi.spyOn(performance, 'now').mockReturnValue(5000);
  vi.spyOn(performance, 'getEntriesByType').mockReturnValue([
    { type: 'reload' } as PerformanceNavigationTiming,
  ]);
  await reloadIfOutdated();
  expect(reload).toHaveBeenCalledOnce();
});

it('leaves it to the person while files are on their way, and offers it again when they stay after all', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue();
  const { dialogs, offers, press, reloadIfOutdated } = await setUp(pageOf('new'));
  const upload = new AbortController();
  onTestFinished(() => upload.abort());
  askBeforeReload({ desktopApp: false }, () => true, upload.signal);
  await reloadIfOutdated();
  expect([offers(), reload.mock.calls.length]).toEqual([1, 0]);
  (dialogs.open.get()[0]!.content.props as { close(): void }).close();
  await press();
  expect([offers(), reload.mock.calls.length]).toEqual([1, 1]);
});

it('keeps nobody from a call when the offer itself does not come', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const needs = { broadcasts: events<BroadcastMessages>(), logger: { error() {} } };
  const lateCode = createLateCode(needs as never, () => new Promise(() => {}));
  needs.broadcasts.send('application:started');
  const stays = vi.fn<() => void>();
  void lateCode.reloadIfOutdated(new Error('No line')).then(stays);
  await vi.advanceTimersByTimeAsync(5000);
  expect(stays).toHaveBeenCalled();
});
