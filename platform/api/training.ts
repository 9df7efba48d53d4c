/*
 * Answers with an empty list of progress, once `signedIn` has returned.
 */
import type { ApiFamily } from './api.ts';
import { signedIn } from './request.ts';

export const training: ApiFamily = (api, platform) => {
  api.get('/api/training/me/progress', (c) => {
    signedIn(c, platform);
    return c.json([]);
  });
};
