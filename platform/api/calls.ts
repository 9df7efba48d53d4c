/*
 * Adds the route that creates a call for a signed-in expert; other roles get 403 before the body
 * is read. The answer holds just two ids.
 */
import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from './api.ts';
import { bodyOf, signedIn } from './request.ts';

export const calls: ApiFamily = (api, platform) => {
  api.post('/api/v1/calls', async (c) => {
    const user = signedIn(c, platform);
    if (user.role !== 'expert') throw new HTTPException(403, { message: 'ActionNotPermitted' });
    const { callData } = await bodyOf(c);
    const { _id, defaultInvitationID } = platform.calls.create(user, callData);
    return c.json({ callID: _id, defaultInvitationID });
  });
};
