import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';

export const training: ApiFamily = (route, platform) => {
  route('GET /api/training/me/progress', (c) => {
    signedIn(c, platform);
    return [];
  });
};
