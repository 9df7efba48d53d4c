import type { ApiFamily } from '../../core/api.ts';
import { administrator } from '../../core/request.ts';
import { createFederation } from './federation.ts';

export const directory: ApiFamily = (route, platform) => {
  const federation = platform.service(createFederation);

  route('GET /api/ldap/', (c) => {
    administrator(c, platform);
    return federation.status();
  });

  route('GET /api/ldap/start', { work: 50 }, async (c) => {
    administrator(c, platform);
    try {
      await federation.start();
      return federation.status();
    } catch (error) {
      return { error: (error as Error).message };
    }
  });
};
