import { expect, onTestFinished, test, vi } from 'vitest';

import type { Shell } from '../core/shell.ts';
import { leave, leaveEverywhere } from './leave.ts';

// On a dead line the deletion never ends.
vi.mock('./dropUploads.ts', () => ({ dropUploads: () => new Promise(() => {}) }));

test.each([
  ['signs out', 'logout', leave],
  ['signs out everywhere', 'deleteAllLogins', leaveEverywhere],
] as const)(
  'whoever %s on a dead line is soon signed out, and leaves nothing of what they write until then',
  async (_does, request, goes) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    let user: { _id?: string } = { _id: 'erik' };
    const works = new Map([['erik', [{ uploads: 'picture' }]]]);
    const shell = {
      auth: {
        getCurrentUser: () => user,
        async [request]() {
          works.set('erik', [{ uploads: 'the last word' }]);
          user = {};
        },
      },
      keptWork: {
        begun: async () => works.get('erik'),
        forget: async (own: string) => void works.delete(own),
      },
      logger: { error: console.error },
    };
    void goes(shell as unknown as Shell);
    await vi.advanceTimersByTimeAsync(5000);
    expect([user, works.size]).toEqual([{}, 0]);
  },
);
