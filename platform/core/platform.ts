import type { Services } from '../../src/shared/services.ts';
import type { MediaServer } from '../media/mediaServer.ts';
import type { Mails } from './mails.ts';
import type { Notifications } from './notifications.ts';
import type { Presence } from './people/presence.ts';
import type { ServiceNumbers } from './people/serviceNumbers.ts';
import type { SignIns } from './people/signIns.ts';
import type { Records } from './records.ts';
import type { Sockets } from './sockets.ts';

export interface Settings {
  /** Folder of the records. */
  data: string;
  /** Folder of the built pages. */
  pages: string;
  host?: string;
  /** 0 takes a free one. */
  port?: number;
  demoPassword?: string;
  /** The address of a proxy in front, which is believed when it says who called (`X-Forwarded-For`). */
  proxy?: string;
  /** Milliseconds that a member may be out of reach without leaving a call. */
  patience?: number;
  /** Milliseconds that somebody may stay alone in a call that was not planned, and do nothing there. */
  longestAlone?: number;
  /** Milliseconds until the next of the demo's colleagues comes or goes; 0 for never. */
  pace?: number;
  /** False: the catalogue lists products only at its lowest level and in a search. */
  showAllProducts?: boolean;
  /**
   * Converts the demo's 3D models at the start, so that the first person finds them ready. Most tests never ask for
   * them.
   */
  convertsDemoAtStart?: boolean;
}

/** What every feature works with. */
export interface Platform {
  settings: Settings;
  /** Where browsers find this platform. */
  address(): string;
  records: Records;
  signIns: SignIns;
  serviceNumbers: ServiceNumbers;
  io: Sockets;
  presence: Presence;
  notifications: Notifications;
  mails: Mails;
  media: MediaServer;
  /** A feature's service, by the function that makes it: `service(createCalls)`. */
  service: Services<Platform>;
}
