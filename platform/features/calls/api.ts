import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { isRecord } from '../../core/isRecord.ts';
import { bodyOf, signedIn } from '../../core/request.ts';

export const calls: ApiFamily = (api, platform) => {
  api.post('/api/v1/calls', async (c) => {
    const user = signedIn(c, platform);
    if (user.role !== 'expert') throw new HTTPException(403, { message: 'ActionNotPermitted' });
    const { callData, participants } = await bodyOf(c);
    const call = platform.calls.create(user, callData);
    platform.notifications.invite(call, participants);
    if (isRecord(callData)) platform.notifications.invite(call, callData.invitations);
    return c.json({ callID: call._id, defaultInvitationID: call.defaultInvitationID });
  });
};
