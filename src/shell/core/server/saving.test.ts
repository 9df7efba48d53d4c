// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { SavedWork } from '../../../protocol/bridge.ts';
import type { Http } from './http.ts';
import { createSaving } from './saving.ts';

let end: { resolve(answer: Response): void; reject(error: Error): void };
beforeEach(() => {
  vi.stubGlobal('fetch', () => new Promise((resolve, reject) => (end = { resolve, reject })));
});
afterEach(() => vi.unstubAllGlobals());

function start() {
  const heard = {
    drop: vi.fn(),
    show: vi.fn(),
    call: vi.fn(async () => ({ metadata: { productId: null } })),
  };
  const user = { _id: 'erik' };
  const saving = createSaving({
    auth: { getCurrentUser: () => user },
    http: { call: heard.call as unknown as Http['call'] },
    keptWork: heard,
    texts: { t: (key) => key },
    toast: { show: heard.show },
  });
  const screen = { isLeft: false };
  const work: SavedWork = {
    name: 'instruction new',
    title: 'Filter',
    isLeft: () => screen.isLeft,
    replaced: { ids: ['old'], mark: 'productId' },
  };
  const answer = saving.send(work, '/api/instructions/', { method: 'POST', headers: new Headers() });
  answer.catch(() => {});
  return { ...heard, user, saving, screen, answer };
}

it('leaves the outcome to the screen that waits for it', async () => {
  const { saving, answer, drop, show } = start();
  end.resolve(Response.json({ _id: '1' }));
  expect(await answer).toMatchObject({ status: 200, data: { _id: '1' } });
  await saving.ended('instruction new');
  expect(drop).not.toHaveBeenCalled();
  expect(show).not.toHaveBeenCalled();
});

it.each([
  ['was stored', () => end.resolve(Response.json({})), 'general.label.savedWork', 1],
  ['was refused', () => end.resolve(new Response('', { status: 409 })), 'general.label.unsavedWork', 0],
  ['met a hotspot', () => end.resolve(new Response('<html>')), 'general.label.unsavedWork', 0],
  ['got no answer', () => end.reject(new TypeError('offline')), 'general.label.unsavedWork', 0],
])('tells whoever has gone on that it %s', async (_, answer, text, drops) => {
  const { saving, screen, drop, show, call } = start();
  screen.isLeft = true;
  answer();
  await saving.ended('instruction new');
  expect(show).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text }));
  expect(drop).toHaveBeenCalledTimes(drops);
  // A picture that the record names no more.
  const deletion = ['DELETE /api/files/:id', { id: 'old' }];
  await vi.waitFor(() => expect(call.mock.calls.slice(1)).toEqual(drops ? [deletion] : []));
});

it('tells the next person nothing, and leaves their work alone', async () => {
  const { saving, screen, user, drop, show } = start();
  screen.isLeft = true;
  user._id = 'tara';
  end.resolve(Response.json({}));
  await saving.ended('instruction new');
  expect(drop).not.toHaveBeenCalled();
  expect(show).not.toHaveBeenCalled();
});

it('ends an edit without a word, leaves the draft of it, and keeps the next visit waiting until then', async () => {
  const { saving, screen, drop, show } = start();
  screen.isLeft = true;
  saving.sendLast('course 1', '/api/training/1', { method: 'POST', headers: new Headers() }).catch(() => {});
  const next = vi.fn();
  const visit = saving.ended('course 1').then(next);
  await saving.ended('course 2');
  expect(next).not.toHaveBeenCalled();
  end.resolve(Response.json({}));
  await visit;
  expect(drop).not.toHaveBeenCalled();
  expect(show).not.toHaveBeenCalled();
});
