import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { administrator, found, refuse, signedIn } from '../../core/request.ts';
import { createCalls } from './calls.ts';
import { createConferences } from './conference/conferences.ts';
import { createInviter, LONGEST_WAIT } from './inviter.ts';
import type { StoredCall } from './table.ts';

const FORM = {
  participants: [{}],
  callData: { title: 'text', description: 'text', tags: ['text'], invitations: [{}] },
  uuid: 'text',
} as const;

/** In characters. Clients give each request a name, by which a repeated one is recognised. */
const LONGEST_NAME = 100;

const accessTo = ({ _id, defaultInvitationID }: StoredCall) => ({ callID: _id, defaultInvitationID });

export const calls: ApiFamily = (route, platform) => {
  const calls = platform.service(createCalls);
  const inviter = platform.service(createInviter);
  const conferences = platform.service(createConferences);

  route('GET /api/callControl/activeCalls', (c) => {
    administrator(c, platform);
    const running = conferences.all().map((conference) => {
      const { callID, participants } = conferences.members(conference);
      const startedAt = calls.get(callID)?.startedAt;
      return [callID, { participants, start: startedAt && new Date(startedAt).toISOString() }];
    });
    return Object.fromEntries(running);
  });

  route('DELETE /api/callControl/:callID', (c) => {
    const call = calls.get(c.req.param('callID'));
    const { _id } = signedIn(c, platform);
    const hasEntered = call?.participants.some(({ user }) => user === _id);
    if (!call || call.plan || call.owner._id !== _id || hasEntered) {
      administrator(c, platform);
      return conferences.terminate(found(conferences.find(c.req.param('callID'))));
    }
    // Whoever has made a call may give it up, as long as they haven't been in it: others may wait there already.
    conferences.terminate(found(conferences.open(call._id)));
  });

  function expert(c: Context) {
    const user = signedIn(c, platform);
    if (user.role !== 'expert') throw new HTTPException(403, { message: 'ActionNotPermitted' });
    return user;
  }

  /**
   * The latest call of each expert, with the name of the request that made it. The same request gets the same call
   * again, since the first answer may have got lost.
   */
  const latest = new Map<string, { uuid: string; callID: string }>();

  route('POST /api/v1/calls', { who: expert, body: FORM }, async (_, { user, body }) => {
    const { callData, participants, uuid } = body;
    const earlier = latest.get(user._id);
    const made = uuid && earlier?.uuid === uuid ? calls.get(earlier.callID) : undefined;
    if (made && !made.endedAt && Date.now() - made.createdAt < LONGEST_WAIT) return accessTo(made);
    const invited = inviter.read(user, [...(participants ?? []), ...(callData?.invitations ?? [])]);
    if (!invited) refuse('InvalidInvitation');
    const call = calls.create(user, callData);
    if (uuid) latest.set(user._id, { uuid: uuid.slice(0, LONGEST_NAME), callID: call._id });
    await inviter.invite(call, invited);
    return accessTo(call);
  });
};
