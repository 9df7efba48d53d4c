import type { Server } from 'socket.io';

import type { Attempts } from './attempts.ts';
import type { Calls } from './calls.ts';
import type { ClientLog } from './clientLog.ts';
import type { Conferences } from './live/conference/conferences.ts';
import type { Presence } from './live/presence.ts';
import type { MediaServer } from './media/mediaServer.ts';
import type { Records } from './records.ts';
import type { Services } from './services.ts';
import type { SignIns } from './signIns.ts';

/** What the families of REST calls and socket events work with. */
export interface Platform {
  records: Records;
  signIns: SignIns;
  services: Services;
  /** Wrong passwords, by e-mail. */
  signInAttempts: Attempts;
  /** Wrong service passwords, by caller. */
  serviceAttempts: Attempts;
  io: Server;
  presence: Presence;
  calls: Calls;
  conferences: Conferences;
  media: MediaServer;
  clientLog: ClientLog;
}
