import type { ApiFamily } from '../../core/api.ts';
import { administrator } from '../../core/request.ts';
import { createConnectedTime } from './connectedTime.ts';

export const activeConnections: ApiFamily = (route, platform) => {
  // Made here, so that it counts from the start.
  const connectedTime = platform.service(createConnectedTime);

  route('GET /api/users/list', (c, sent) => {
    administrator(c, platform);
    const asked = new Set(sent.list('userList').map(String));
    return [...asked]
      .flatMap((id) => platform.records.users.get(id) ?? [])
      .map((user) => ({
        _id: user._id,
        name: user.name,
        email: user.email,
        secondsConnected: connectedTime.of(user).secondsConnected,
        lastLogin: user.lastLogin,
        numberOfLogins: user.numberOfLogins ?? 0,
      }));
  });

  route('GET /api/connection/activeConnections', (c) => {
    administrator(c, platform);
    return platform.presence
      .all()
      .map(({ sender: { id, serviceId = id, user } }) => ({ serviceId, emailId: user?.email }));
  });
};
