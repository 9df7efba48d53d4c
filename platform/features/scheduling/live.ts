import { textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';

export const lobbyOf = (callID: string) => `lobby of ${callID}`;

/** Tells the people in the lobby of a planned call how the call goes on. */
export const lobby: LiveFamily = (live, { io, service }) => {
  const calls = service(createCalls);
  const conferences = service(createConferences);

  conferences.onChange((call, before) => {
    const lobby = io.to(lobbyOf(call._id));
    const isFirst = before.activeArea.participants.length === 0;
    const joinInformation = conferences.joinInformation(call);
    const event = isFirst && joinInformation.numParticipants ? 'activate-call' : 'call-information';
    lobby.emit(`scheduling:${event}`, { callID: call._id, joinInformation });
    // A scheduled call can begin anew, but those who have asked to come in so far get no answer.
    if (!conferences.find(call._id)) lobby.emit('scheduling:call-ended', { callID: call._id });
  });

  live.known('scheduling:request-status', ({ callID, inviteID }, _, client) => {
    const call = calls.invitation(textOf(callID), textOf(inviteID));
    if (!call) return;
    client.join(lobbyOf(call._id));
    const joinInformation = conferences.joinInformation(call);
    // If their line was lost, they may have missed that the first member has entered.
    const event = call.plan && joinInformation.numParticipants ? 'activate-call' : 'call-information';
    client.emit(`scheduling:${event}`, { callID: call._id, joinInformation });
  });
};
