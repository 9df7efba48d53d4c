import { HTTPException } from 'hono/http-exception';

import type { SchedulingConfig } from '../../../src/protocol/sessions.ts';
import type { ApiFamily } from '../../core/api.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';

/** The customer's client joins a call to its own number at once and with its camera on. */
const CONFIG: SchedulingConfig = {
  scheduling: { timeSpanInMinutesCallDuration: 60, timeSpanInMinutesCallMinDuration: 5 },
  join: {
    snpwMediaPreferences: { audioMuted: false, videoMuted: false },
    numParticipantsAudioShouldBeMuted: 0,
    snpwAutoJoinEnabed: true,
  },
};

export const scheduling: ApiFamily = (route, { service }) => {
  const calls = service(createCalls);
  const conferences = service(createConferences);

  route('GET /api/callControl-scheduling/get/config', () => CONFIG);

  route('GET /api/callControl-scheduling/invitation/:callID/:inviteID', (c) => {
    const call = calls.invitation(c.req.param('callID'), c.req.param('inviteID'));
    if (!call) throw new HTTPException(404, { message: 'NotFound' });
    const startDate = new Date(call.startedAt ?? call.createdAt).toISOString();
    const joinInformation = conferences.joinInformation(call);
    return {
      _id: call._id,
      callID: call._id,
      type: 'base',
      title: call.title,
      short_description: call.description,
      long_description_html: '',
      location: '',
      startDate,
      unlockDate: startDate,
      owner: call.owner,
      defaultInvitationID: call.defaultInvitationID,
      // Whoever holds the link needs nobody else's name, address or service number.
      invitations: [],
      participants: call.participants.map(() => ({})),
      isActive: Boolean(call.startedAt) && !joinInformation.hasEnded,
      joinInformation,
    };
  });
};
