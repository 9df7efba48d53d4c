import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';

export const training: ApiFamily = (api, platform) => {
  api.get('/api/training/me/progress', (c) => {
    signedIn(c, platform);
    return c.json([]);
  });
};
