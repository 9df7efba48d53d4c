import type { ApiFamily } from '../../core/api.ts';
import { administrator } from '../../core/request.ts';
import { createConnectedTime } from './connectedTime.ts';

export const activeConnections: ApiFamily = (route, platform) => {
  // It counts from the platform's start.
  platform.service(createConnectedTime);

  route('GET /api/connection/activeConnections', (c) => {
    administrator(c, platform);
    return platform.presence
      .all()
      .map(({ sender: { id, serviceId = id, user } }) => ({ serviceId, emailId: user?.email }));
  });
};
