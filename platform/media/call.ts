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
  end(): void;
}

export function createCall(options: { rooms: Rooms; number: string; onLost: () => void }): Call {
  const { rooms, number, onLost } = options;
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

  return {
    async answer(offer) {
      link = await openMediaLink(offer, {
        opened() {
          if (!ended) room = rooms.enter(number, offer.kind, member);
        },
        received: (packet) => room?.receive(member, packet),
        failed: onLost,
      });
      if (ended) link.close();
      return renegotiate(offer);
    },
    renegotiate,
    end() {
      if (ended) return;
      ended = true;
      link?.close();
      if (room) rooms.leave(room, member);
      room = null;
    },
  };
}
