import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { administrator, found, signedIn } from '../../core/request.ts';
import { createCalls } from './calls.ts';
import { createConferences } from './conference/conferences.ts';
import { createInviter } from './inviter.ts';

export const calls: ApiFamily = (route, platform) => {
  const calls = platform.service(createCalls);
  const inviter = platform.service(createInviter);
  const conferences = platform.service(createConferences);

  route('GET /api/callControl/activeCalls', (c) => {
    administrator(c, platform);
    const running = conferences.all().map((conference) => {
      const { _id, startedAt } = conference.call;
      const start = startedAt && new Date(startedAt).toISOString();
      return [_id, { participants: conferences.members(conference).participants, start }];
    });
    return Object.fromEntries(running);
  });

  route('DELETE /api/callControl/:callID', (c) => {
    administrator(c, platform);
    conferences.terminate(found(conferences.find(c.req.param('callID'))));
  });

  route('POST /api/v1/calls', async (c, sent) => {
    const user = signedIn(c, platform);
    if (user.role !== 'expert') throw new HTTPException(403, { message: 'ActionNotPermitted' });
    const { callData, participants } = await sent.body({
      participants: [{}],
      callData: { title: 'text', description: 'text', tags: ['text'], invitations: [{}] },
    });
    const invited = inviter.read(user, [...(participants ?? []), ...(callData?.invitations ?? [])]);
    if (!invited) throw new HTTPException(400, { message: 'InvalidInvitation' });
    const call = calls.create(user, callData);
    await inviter.invite(call, invited);
    return { callID: call._id, defaultInvitationID: call.defaultInvitationID };
  });
};
