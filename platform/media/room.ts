import type { Codec } from './sdp.ts';

/** Somebody in a room. What the call agreed on changes with every new offer. */
export interface Member {
  readonly ssrc: number;
  codecs: Codec[];
  sends: boolean;
  receives: boolean;
  send(packet: Buffer): void;
}

export interface Room {
  /** Has to be called after the arrival, and after each change of what the member sends and receives. */
  update(member: Member): void;
  receive(member: Member, packet: Buffer): void;
  leave(member: Member): void;
  isEmpty(): boolean;
  close(): void;
}
