import type { CallJoined } from '../../../src/protocol/calls.ts';
import type { Client } from '../../core/sockets.ts';
import type { Conferences } from './conference/conferences.ts';
import { type Member, type Conference } from './conference/memory.ts';

const ICE_TIMEOUT = 5;

/** What a member's client needs to take part. It finds the media server where it found the platform. */
export function callJoined(
  conference: Conference,
  { account }: Member,
  client: Client,
  conferences: Conferences,
): CallJoined {
  const hostname = client.handshake.headers.host ?? '';
  return {
    ...conferences.members(conference),
    fsConfig: {
      ...account,
      hostname,
      port: new URL(`http://${hostname}`).port,
      turnServers: [],
      stunServers: [],
      iceTimeout: ICE_TIMEOUT,
      excludedCodecs: ['H264'],
    },
    defaultInvitationID: conference.state.inviteID,
    fsRoomNumber: conference.state.sip.rooms.audio,
  };
}
