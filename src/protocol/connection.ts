import type { OnlineStatus } from './contacts.ts';
import type { ToServer, Unchecked } from './contract.ts';
import type { RecordingConfig } from './recordings.ts';

export const SOCKET_PATH = '/socket.io-client';

/** What every emission carries besides its payload; a plain value travels as `{ data }`. */
export interface SocketEnvelope {
  token?: string | null;
  serviceToken?: string | null;
}

/** Added by the widgets app to what it emits. */
export interface WidgetsEnvelope extends SocketEnvelope {
  serviceID?: string | null;
  from: Party;
}

/** One party of a call: `id` is the e-mail address, or the service number of a guest. */
export interface Party {
  id: string;
  name: string;
}

/** The name of a person who isn't signed in and has entered none. */
export const UNREGISTERED_NAME = 'Unregistered User';

export interface Versions {
  client: { version: string; release?: string };
  server: { version?: string };
}

/** The answer of `GET /api/connection`. */
export interface ServiceInformationAnswer {
  serviceId: string;
  password: string;
  serviceToken: string;
  versions: Versions;
}

/** The service number of the client that gets the message, with its present password. Some servers leave that out. */
export interface ServiceNumber {
  serviceId: string;
  password?: string;
}

/** The notes that travel with a service session, and the ways in which people can be asked into it. */
export interface RemoteServiceConfig {
  ref_data?: Partial<Record<'tags' | 'title' | 'description', { enabled?: boolean; required?: boolean }>>;
  invite_via?: Partial<Record<'sms' | 'contact' | 'email', boolean>>;
}

/** The server's configuration of this client (`client:config`); every part may be missing. */
export interface ClientConfig {
  qrLoginEnabled?: boolean;
  platforms?: string[];
  roles?: string[];
  mediaServer?: string;
  av?: {
    iceTimeout?: number;
    excludedCodecs?: string[] | Record<string, string[]>;
    qualitySettings?: Record<string, unknown>;
  };
  chat?: { maxDeletionTime?: number };
  recording?: RecordingConfig;
  monitoring?: Record<string, unknown>;
  remote_service?: RemoteServiceConfig;
}

/** `emailId` is the address of the signed-in person. */
export interface Registration {
  serviceId: string;
  emailId?: string;
  /**
   * The same page comes back on line, and nobody has pressed anything: it takes nothing over from another device of the
   * person that is in a call. Phone apps register as at a start whenever they return to the front, and say it by this,
   * unless the person returns to accept a pushed call.
   */
  isReturning?: boolean;
}

/** A contact came or went. */
export interface ContactPresence {
  email: string;
  onlineStatus: OnlineStatus;
}

export type ServiceMessageWay = 'socket' | 'email';

type AsRecord<Payload> = Payload extends object ? Payload : { data: Payload };

/** What the server gets of a client's event: the payload in its envelope, with every field still to be checked. */
export type Received<Name extends keyof ToServer> = Unchecked<AsRecord<ToServer[Name]>> &
  Unchecked<WidgetsEnvelope>;

declare module './contract.ts' {
  interface ToServer {
    'connection:registerConnection': Registration;
    'connection:reRegisterConnection': Registration;
    'connection:unregisterConnection': { serviceId: string };
  }
  interface FromServer {
    'client:config': ClientConfig;
    'connection:registered': ServiceNumber;
    'connection:unregistered': void;
    'connection:reset': void;
    'connection:refreshServiceInformation': ServiceNumber | undefined;
    'connection:otherInstanceLoggedIn': void;
    /**
     * Signs out whoever is signed in when it arrives. It answers a registration only: other messages may have waited for
     * the line until somebody else had signed in there.
     */
    'connection:logout': { reload?: boolean; sso?: boolean } | undefined;
    'connection:serviceMessage': { message: string };
    'connection:userConnected': ContactPresence;
    'connection:userDisconnected': ContactPresence;
  }
  interface Rest {
    'POST /api/connection/serviceMessage': {
      body: { type: 'service'; message: string; via: ServiceMessageWay };
      answer: unknown;
    };
    'GET /api/connection': { query: { version: string }; answer: ServiceInformationAnswer };
  }
}
