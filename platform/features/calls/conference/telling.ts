import type { ConferenceState } from '../../../../src/protocol/conference.ts';
import type { Party } from '../../../../src/protocol/connection.ts';
import type { FromServer } from '../../../../src/protocol/contract.ts';
import type { Platform } from '../../../core/platform.ts';
import type { Payload } from '../../../core/sockets.ts';
import { createDelivery, type Message } from './delivery.ts';
import { about, membersOf, type Conference } from './memory.ts';
import { participantIn } from './state.ts';

/** The members of a call, in the form in which clients are told of them. */
const members = (conference: Conference) => ({
  callID: conference.callID,
  participants: membersOf(conference).map(({ id, name }) => ({ id, name })),
});

/** Sends the members of a call what they are told beside its state. */
export function createTelling({ presence }: Pick<Platform, 'presence'>) {
  function tellOthers<Name extends keyof FromServer>(
    conference: Conference,
    except: string,
    event: Name,
    ...payload: Payload<Name>
  ) {
    for (const { id } of membersOf(conference)) if (id !== except) presence.send(id, event, ...payload);
  }

  return {
    members,
    tellOthers,
    tellOfNewcomer(conference: Conference, { id, name }: Party) {
      tellOthers(conference, id, 'callControl:userJoined', { ...members(conference), id, name });
    },
    /** Tells the others which members have lost their line since `before`, and which are back. */
    tellOfLines(conference: Conference, before: ConferenceState) {
      for (const { id, isTimedOut } of conference.state.activeArea.participants) {
        const was = participantIn(before, 'activeArea', id);
        if (!was || Boolean(was.isTimedOut) === Boolean(isTimedOut)) continue;
        if (isTimedOut) tellOthers(conference, id, 'callControl:userDisconnect', { id });
        else tellOthers(conference, id, 'callControl:userReconnected', { ...members(conference), id });
      }
    },
    /** As `presence.send`, but a member whose line was lost, even unnoticed, hears it once they are back. */
    pass<Name extends keyof FromServer>(
      { memory }: Conference,
      ids: string[],
      event: Name,
      payload: FromServer[Name],
    ) {
      // A client that reconnects names the mark that it heard last.
      const message: Message = {
        size: JSON.stringify(payload).length,
        emit: (client, mark) => client.emit(event, ...([payload, mark] as unknown as Payload<Name>)),
      };
      for (const id of ids) {
        const { live } = about(memory, id);
        live.delivery ??= createDelivery();
        live.delivery.pass(message, presence.clientOf(id)?.client);
      }
    },
  };
}
