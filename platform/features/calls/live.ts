import type { CalledAgain, ServiceSessionError } from '../../../src/protocol/calls.ts';
import type { Received } from '../../../src/protocol/connection.ts';
import { textOf } from '../../core/fieldsOf.ts';
import { createAttempts } from '../../core/limits/attempts.ts';
import type { LiveFamily } from '../../core/live.ts';
import type { Sender } from '../../core/people/presence.ts';
import type { StoredUser } from '../../core/records.ts';
import { callJoined } from './callJoined.ts';
import { createCalls, MOST_CALLS } from './calls.ts';
import { createConferences } from './conference/conferences.ts';
import { belongs } from './conference/standing.ts';
import { createInviter } from './inviter.ts';
import { createEntries } from './ringing/entries.ts';
import { createInvitations, partyOf } from './ringing/invitations.ts';

/** In ms. The form in which the expert has entered the number gives up soon after. */
const LONGEST_RINGING = 28_000;

export const callControl: LiveFamily = (live, platform) => {
  const { media, presence, service, serviceNumbers } = platform;
  const calls = service(createCalls);
  const inviter = service(createInviter);
  const conferences = service(createConferences);
  const entries = service(createEntries);
  const invitations = service(createInvitations);
  /** Wrong service passwords, by caller. */
  const serviceAttempts = createAttempts();

  conferences.onChange((call) => {
    if (call.endedAt) inviter.takeBack(call);
  });

  function isExpert(user: StoredUser | undefined): user is StoredUser {
    return user?.role === 'expert';
  }

  /** The customer with this number and password, and the way to them. A string says why there is no session. */
  function customerOf(message: Received<'callControl:establishServiceSession'>, sender: Sender) {
    const password = textOf(message.password);
    const customer = presence.whereabouts(textOf(message.serviceId));
    if (customer) {
      const { client, sender: callee, serviceToken } = customer;
      // A password that the customer doesn't see any more was told for a session that is over.
      const isShown = client !== undefined && serviceNumbers.find(serviceToken)?.password === password;
      const isExpecting = isShown && !entries.isWanted(callee.id, sender.id);
      const { way, standing, conference } = invitations.wayTo(callee.id, sender, isExpecting);
      if (serviceNumbers.isPassword(serviceToken, password, belongs(standing))) {
        if (callee.id === sender.id) return 'userIsBusy';
        if (way === 'enter') return { callee, way, running: conference };
        if (!media.isRunning()) return 'noConnectionToMediaserver';
        return conferences.count() < MOST_CALLS ? { callee, way } : 'TooManyCallsOpen';
      }
    }
    serviceAttempts.failed(sender.id);
    return 'wrongCombination';
  }

  /** What experts whose line is away will hear of a customer whom they rang. */
  const unheard = new Map<string, () => void>();
  presence.onArrival((id, isNewPage) => {
    if (!isNewPage) unheard.get(id)?.();
    unheard.delete(id);
  });

  live.known('callControl:establishServiceSession', (message, sender, client) => {
    /** The phone may ring for a while, and the expert have another line or device by then. */
    const expertNow = () => presence.clientOf(sender.id)?.client ?? client;
    const refuse = (error: ServiceSessionError, answer?: CalledAgain) =>
      expertNow().emit(`callControl:${error}`, answer && { answer });
    if (!isExpert(sender.user) || serviceAttempts.blockTime(sender.id) > 0) {
      return refuse('ActionNotPermitted');
    }
    const invited = inviter.read(sender.user, message.invitations);
    if (!invited) return refuse('ActionNotPermitted');
    const customer = customerOf(message, sender);
    if (typeof customer === 'string') return refuse(customer);

    const { callee, way, running } = customer;
    const { user } = sender;

    const begin = () => {
      // Both want this call, so nobody has missed what rings between them.
      const between = [invitations.find(callee.id, sender.id), invitations.find(sender.id, callee.id)];
      for (const known of between) if (known) invitations.close(known);
      if (running) conferences.addNotes(running, message.callInformation);
      const call = calls.get(running?.callID ?? '') ?? calls.create(user, message.callInformation, callee);
      // Noted, to tell both again: the first message may get lost in a line that is dying.
      if (!running) entries.noteCalled([callee.id, sender.id], sender.id, call._id);
      inviter.invite(call, invited).catch(console.error);
      const session = { callID: call._id, defaultInvitationID: call.defaultInvitationID };
      expertNow().emit('callControl:CALLSTARTED', session);
      expertNow().emit('callControl:serviceSessionRequested', session);
      if (!running) presence.send(callee.id, 'callControl:serviceSessionRequested', session);
    };

    const invitation = {
      caller: partyOf(sender),
      callee: partyOf(callee),
      isUnattended: true,
      answered(answer: 'accepted' | CalledAgain) {
        if (answer === 'accepted') return begin();
        const tell = () => refuse(answer === 'busy' ? 'userIsBusy' : 'ActionNotPermitted', answer);
        if (presence.clientOf(sender.id)) tell();
        else unheard.set(sender.id, tell);
      },
    };
    setTimeout(() => invitations.withdraw(invitation), LONGEST_RINGING).unref();
    invitations.giveUpNumbers(sender.id, callee.id);
    if (way === 'enter' || way === 'begin') begin();
    else invitations.reach(invitation);
  });

  live.known('callControl:joinCall', ({ callID }, sender, client) => {
    const conference = conferences.find(textOf(callID));
    const member = conference && conferences.enter(conference, sender);
    if (!member) return client.emit('callControl:notFoundAnymore');
    client.emit('callControl:callJoined', callJoined(conference, member, client, conferences));
    conferences.tellOfNewcomer(conference, member);
  });

  live.known('callControl:updateRequestingRecording', ({ callID, isRequestingRecording }, { id }) => {
    const conference = conferences.find(textOf(callID));
    if (conference) conferences.noteRecordingRequest(conference, id, isRequestingRecording === true);
  });
};
