import type { DeliveredAction, StateComplete } from '../../../src/protocol/conference.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import { callJoined } from './callJoined.ts';
import { createConferences } from './conference/conferences.ts';
import { memberOf } from './conference/memory.ts';
import { newConference, participantIn } from './conference/state.ts';
import { createInvitations } from './ringing/invitations.ts';

const NOTHING = { title: '', description: '', tags: [], defaultInvitationID: '' };

/** What a client is told that still believes itself in a call of which nothing is left. */
function endedConference(callID: string): StateComplete {
  const state = newConference({ _id: callID, ...NOTHING }, { audio: 0, video: 0 }, Date.now());
  return { version: 1, state: { ...state, hasEnded: true } };
}

const refusal = (): DeliveredAction => ({
  name: 'join_response',
  params: { isAllowedToJoin: false, isAnyoneSendingVideo: false },
  timestamp: new Date().toISOString(),
});

export const conference: LiveFamily = (live, { records, service }) => {
  const invitations = service(createInvitations);
  const conferences = service(createConferences);

  live.known('conference:action-request', ({ callID, action }, sender, client) => {
    const { name, params, destination } = fieldsOf(action);
    const id = textOf(callID);
    const running = name === 'join_request' ? conferences.open(id) : conferences.find(id);

    if (name === 'request_media_information') {
      const wasIn = running && memberOf(running, sender.id);
      const member = running && conferences.enter(running, sender);
      if (!member) return client.emit('callControl:notFoundAnymore');
      client.emit('callControl:callJoined', callJoined(running, member, client, conferences));
      // They were given up meanwhile, and the others have heard that they left.
      if (!wasIn) conferences.tellOfNewcomer(running, member);
    } else if (running && name === 'hang_up') {
      if (!conferences.isOvertaken(running, sender.id, client)) conferences.leave(running, sender.id);
    } else if (running) {
      const { reinvites, encryptionKey } = conferences.act(
        running,
        sender,
        textOf(name),
        params,
        destination,
      );
      if (name === 'join' || (name === 'timeout' && fieldsOf(params).isTimedOut === false))
        conferences.stay(running, sender.id);
      if (reinvites) invitations.inviteAgain(running, sender, reinvites);
      if (encryptionKey && sender.user) records.users.change(sender.user._id, { encryptionKey });
    } else if (name === 'join_request') {
      client.emit('conference:action-response', refusal());
    }
  });

  live.known('conference:request-state-complete', ({ callID }, sender, client) => {
    const running = conferences.find(textOf(callID));
    if (!running) {
      client.emit('conference:state-complete', endedConference(textOf(callID)));
    } else if (participantIn(running.state, 'activeArea', sender.id)) {
      const { version, state } = running;
      client.emit('conference:state-complete', { version, state });
    }
  });
};
