import { randomInt } from 'node:crypto';

import { openMediaLink, type MediaLink } from './mediaLink.ts';
import type { Member, Room } from './room.ts';
import type { Rooms } from './rooms.ts';
import { formatAnswer, type Offer } from './sdp.ts';

/** One member's sound or picture in one room. */
export interface Call {
  /** The answer to the first offer; fails when no media connection can be made for it. */
  answer(offer: Offer): Promise<string>;
  /** The answer to a later one: only what is sent and received changes. */
  renegotiate(offer: Offer): string;
  /** Sound and picture end, also by themselves. The client is not told: it has to notice. */
  end(): void;
}

export function createMediaCall({ rooms, number }: { rooms: Rooms; number: string }): Call {
  let link: MediaLink | null = null;
  let room: Room | null = null;
  let ended = false;
  let version = 0;
  const member: Member = {
    ssrc: randomInt(1, 0xffffffff),
    codecs: [],
    sends: false,
    receives: false,
    send: (packet) => link?.send(packet),
  };

  function renegotiate(offer: Offer): string {
    if (!link || offer.transport.ufrag !== link.peer) throw new Error('Needs a new connection');
    const { codecs, sends, receives } = offer;
    Object.assign(member, { codecs, sends, receives });
    room?.update(member);
    version += 1;
    return formatAnswer(offer, { transport: link.transport, ssrc: member.ssrc, version });
  }

  function end() {
    if (ended) return;
    ended = true;
    link?.close();
    if (room) rooms.leave(room, member);
    room = null;
  }

  return {
    async answer(offer) {
      link = await openMediaLink(offer, {
        opened() {
          if (!ended) room = rooms.enter(number, offer.kind, member);
        },
        received: (packet) => room?.receive(member, packet),
        failed: end,
      });
      if (ended) link.close();
      return renegotiate(offer);
    },
    renegotiate,
    end,
  };
}
