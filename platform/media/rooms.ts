/*
 * Keeps the open rooms by kind and number: the first to enter creates one, the last to leave
 * closes it.
 */
import { createAudioRoom } from './audioRoom.ts';
import type { Member, Room } from './room.ts';
import type { MediaKind } from './sdp.ts';
import { createVideoRoom } from './videoRoom.ts';

/** A room exists while somebody is in it. */
export interface Rooms {
  enter(number: string, kind: MediaKind, member: Member): Room;
  leave(room: Room, member: Member): void;
}

const createRoom: Record<MediaKind, () => Room> = { audio: createAudioRoom, video: createVideoRoom };

export function createRooms(): Rooms {
  const rooms = new Map<string, Room>();
  return {
    enter(number, kind, member) {
      // Sound and picture of one number are two rooms, "audio 5000" and "video 5000".
      const key = `${kind} ${number}`;
      const room = rooms.get(key) ?? createRoom[kind]();
      rooms.set(key, room);
      room.update(member);
      return room;
    },
    leave(room, member) {
      room.leave(member);
      if (!room.isEmpty()) return;
      room.close();
      // Compared by identity, so a newer room under the same key stays.
      for (const [key, open] of rooms) if (open === room) rooms.delete(key);
    },
  };
}
