import type { ConferenceState } from '../../../src/protocol/conference.ts';
import type { JoinRequest } from '../../../src/protocol/ringing.ts';
import { textOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import { createConferences } from './conference/conferences.ts';
import { memberOf, membersOf, type Conference } from './conference/memory.ts';
import { participantIn } from './conference/state.ts';

/** One link can bring any number of guests, and each notification is stored. */
const MOST_ANNOUNCED = 100;

const requestsIn = ({ waitingArea, inviteID }: ConferenceState): JoinRequest[] =>
  waitingArea.participants.map(({ id, name }) => ({ id, name, email: id, inviteID }));

/** The waiting area of a conference, as the shell asks for it. */
export const joinRequests: LiveFamily = (live, { notifications, presence, records, service }) => {
  const conferences = service(createConferences);
  const announced = new WeakMap<Conference, Set<string>>();

  /**
   * Takes the notifications of guests back who don't wait any more, because they are in, have gone, or the call is
   * over.
   */
  function takeBack(callID: string, { waitingArea, activeArea, absentArea }: ConferenceState) {
    const state = conferences.find(callID)?.state;
    const gone = waitingArea.participants.filter(
      ({ id }) => !state || !participantIn(state, 'waitingArea', id),
    );
    if (gone.length === 0) return;
    for (const member of [...activeArea.participants, ...absentArea.participants]) {
      for (const user of records.users.where('email', member.id)) {
        notifications.takeBack(user, ({ category, metadata }) => {
          if (category !== 'join_request' || metadata.inquirer?.callID !== callID) return false;
          return gone.some(({ id }) => id === metadata.inquirer?.user?.email);
        });
      }
    }
  }

  conferences.onChange(({ _id: callID }, before) => {
    takeBack(callID, before);
    const conference = conferences.find(callID);
    if (!conference) return;
    const known = announced.get(conference) ?? new Set();
    // If somebody who was let in leaves and asks again, the experts are notified again.
    for (const { id } of conference.state.activeArea.participants) known.delete(id);
    const requests = requestsIn(conference.state);
    if (JSON.stringify(requests) === JSON.stringify(requestsIn(before))) return;

    const isNews = ({ id }: JoinRequest) =>
      !known.has(id) && !participantIn(conference.state, 'waitingArea', id)?.wasRefused;
    const news = known.size < MOST_ANNOUNCED ? requests.filter(isNews) : [];
    for (const { id } of news) announced.set(conference, known.add(id));
    for (const { id } of membersOf(conference)) {
      const user = presence.clientOf(id)?.sender.user;
      if (user?.role !== 'expert') continue;
      presence.send(id, 'scheduling:invitations', requests);
      for (const { name, email } of news) {
        notifications.notify(user, 'join_request', { inquirer: { user: { name, email }, callID } });
      }
    }
  });

  live.known('scheduling:get-invitations', ({ callID }, { id, user }, client) => {
    const conference = conferences.find(textOf(callID));
    if (user?.role === 'expert' && conference && memberOf(conference, id)) {
      client.emit('scheduling:invitations', requestsIn(conference.state));
    }
  });

  live.known('scheduling:invite-response', ({ callID, email, isAllowedToJoin }, sender) => {
    const conference = conferences.find(textOf(callID));
    if (sender.user?.role !== 'expert' || !conference || typeof isAllowedToJoin !== 'boolean') return;
    conferences.act(conference, sender, 'join_response', { isAllowedToJoin }, [textOf(email)]);
  });
};
