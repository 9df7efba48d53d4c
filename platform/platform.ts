import type { Server } from 'socket.io';

import type { Attempts } from './attempts.ts';
import type { Calls } from './calls.ts';
import type { ClientLog } from './clientLog.ts';
import type { Contacts } from './contacts.ts';
import type { FileStore } from './fileStore.ts';
import type { Conferences } from './live/conference/conferences.ts';
import type { Presence } from './live/presence.ts';
import type { Mails } from './mails.ts';
import type { MediaServer } from './media/mediaServer.ts';
import type { Notifications } from './notifications.ts';
import type { OneTimeCodes } from './oneTimeCodes.ts';
import type { Records } from './records.ts';
import type { Services } from './services.ts';
import type { SignIns } from './signIns.ts';

/** What the families of REST calls and socket events work with. */
export interface Platform {
  records: Records;
  signIns: SignIns;
  /** Sign another device in. */
  qrCodes: OneTimeCodes;
  /** Give whoever forgot their password a new one. */
  passwordResets: OneTimeCodes;
  mails: Mails;
  /** Where browsers find this platform. */
  address(): string;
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
  notifications: Notifications;
  contacts: Contacts;
  clientLog: ClientLog;
  fileStore: FileStore;
}
