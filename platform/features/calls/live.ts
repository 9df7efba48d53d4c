import type { CallMessage, ServiceSessionError } from '../../../src/protocol/calls.ts';
import type { Sender } from '../../core/identity.ts';
import { isRecord } from '../../core/isRecord.ts';
import type { LiveFamily } from '../../core/live.ts';
import type { StoredUser } from '../../core/records.ts';
import { callJoined } from './callJoined.ts';

const MOST_CALLS = 50;

export const calls: LiveFamily = (platform) => {
  const { calls, conferences, media, notifications, presence, serviceAttempts } = platform;

  function isExpert(user: StoredUser | undefined): user is StoredUser {
    return user?.role === 'expert';
  }

  /** Whose number and password these are, or why there is no session with them. */
  function customerOf(message: Record<string, any>, sender: Sender) {
    const { serviceId, password } = message;
    const customer = presence.clientOf(String(serviceId));
    if (!customer || customer.servicePassword !== String(password)) {
      serviceAttempts.failed(sender.id);
      return 'wrongCombination';
    }
    if (customer.sender.id === sender.id) return 'userIsBusy';
    if (conferences.isBusy(customer.sender.id)) {
      const { user } = customer.sender;
      if (user) notifications.notify(user, 'missed_call', { partner: { id: sender.id, name: sender.name } });
      return 'userIsBusy';
    }
    if (!media.isRunning()) return 'noConnectionToMediaserver';
    if (conferences.count() >= MOST_CALLS) return 'TooManyCallsOpen';
    return customer;
  }

  const relay = ({ callID, method, module, body }: Record<string, any>, { id, name }: Sender) => {
    const conference = conferences.find(String(callID));
    if (!conference?.admitted.has(id)) return;
    const message: CallMessage = { from: { id, name }, callID, method, module, body };
    if (method === 'BYE') {
      // The shell's goodbye counts also when the conference screen could not say its own.
      if (module === 'conference') conferences.leave(conference, id);
      const { participants } = conferences.members(conference);
      message.body = { ...(isRecord(body) ? body : {}), participants };
    }
    conferences.tell(conference, 'callControl:callMessage', message, id);
  };

  return {
    known: {
      'callControl:establishServiceSession': (message, sender, client) => {
        const refuse = (error: ServiceSessionError) => client.emit(`callControl:${error}`);
        if (!isExpert(sender.user) || serviceAttempts.blockTime(sender.id) > 0) {
          return refuse('ActionNotPermitted');
        }
        const customer = customerOf(message, sender);
        if (typeof customer === 'string') return refuse(customer);

        const call = calls.create(sender.user, message.callInformation, customer.sender);
        notifications.invite(call, message.invitations);
        const session = { callID: call._id, defaultInvitationID: call.defaultInvitationID };
        client.emit('callControl:CALLSTARTED', session);
        for (const shell of [client, customer.client]) {
          shell.emit('callControl:serviceSessionRequested', session);
        }
      },

      'callControl:joinCall': ({ callID }, sender, client) => {
        const conference = conferences.find(String(callID));
        const member = conference && conferences.enter(conference, sender);
        if (!member) return client.emit('callControl:notFoundAnymore');
        client.emit('callControl:callJoined', callJoined(conference, member, client, conferences));
        const news = { ...conferences.members(conference), id: sender.id, name: sender.name };
        conferences.tell(conference, 'callControl:userJoined', news, sender.id);
      },

      'callControl:callInformation': ({ callID }, _, client) => {
        const conference = conferences.find(String(callID));
        client.emit('callControl:callInformation', { callID, resultStatus: conference ? 'active' : 'ended' });
      },

      'callControl:callMessage': relay,
      'callControl:broadcastCallMessage': relay,
    },
  };
};
