import type { Server } from 'socket.io';

import type { OneTimeCodes } from '../features/account/oneTimeCodes.ts';
import type { Calls } from '../features/calls/calls.ts';
import type { Conferences } from '../features/calls/conference/conferences.ts';
import type { Contacts } from '../features/contacts/contacts.ts';
import type { FileStore } from '../features/files/fileStore.ts';
import type { ClientLog } from '../features/reports/clientLog.ts';
import type { MediaServer } from '../media/mediaServer.ts';
import type { Attempts } from './attempts.ts';
import type { Mails } from './mails.ts';
import type { Notifications } from './notifications.ts';
import type { Presence } from './presence.ts';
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
