import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { signedIn } from '../../core/request.ts';
import { createCalls } from './calls.ts';

export const calls: ApiFamily = (route, platform) => {
  const calls = platform.service(createCalls);

  route('POST /api/v1/calls', async (c, sent) => {
    const user = signedIn(c, platform);
    if (user.role !== 'expert') throw new HTTPException(403, { message: 'ActionNotPermitted' });
    const { callData, participants } = await sent.body({
      participants: [{}],
      callData: { title: 'text', description: 'text', tags: ['text'], invitations: [{}] },
    });
    const call = calls.create(user, callData);
    calls.invite(call, participants);
    calls.invite(call, callData?.invitations);
    return { callID: call._id, defaultInvitationID: call.defaultInvitationID };
  });
};
