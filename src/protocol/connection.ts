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

/** Whoever is neither signed in nor has given a name. */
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
  recording?: Record<string, unknown>;
  monitoring?: Record<string, unknown>;
  remote_service?: Record<string, unknown>;
}
