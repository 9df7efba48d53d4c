import type { ApiFamily } from '../../core/api.ts';
import { bodyOf, signedIn } from '../../core/request.ts';

export const notifications: ApiFamily = (api, platform) => {
  const { notifications, records } = platform;

  api.get('/api/users/me/notifications', (c) => c.json(notifications.of(signedIn(c, platform))));

  api.put('/api/users/me/notifications/:id', (c) => {
    const isChanged = notifications.markAsRead(signedIn(c, platform), c.req.param('id'));
    return isChanged ? c.json({}) : c.body(null, 304);
  });

  api.delete('/api/users/me/notifications/:id', (c) => {
    const isRemoved = notifications.remove(signedIn(c, platform), c.req.param('id'));
    return isRemoved ? c.json({}) : c.json({ message: 'NotFound' }, 404);
  });

  api.put('/api/users/me/pushInfo', async (c) => {
    const user = signedIn(c, platform);
    const { pushToken, pushType } = await bodyOf(c);
    // The sign-in token that comes along is nothing to keep.
    const own = { pushToken: String(pushToken), pushType: String(pushType) };
    const others = (user.pushInfo ?? []).filter((info) => info.pushToken !== own.pushToken);
    records.users.save({ ...user, pushInfo: [...others, own] });
    return c.json({});
  });
};
