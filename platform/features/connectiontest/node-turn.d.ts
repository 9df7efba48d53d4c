declare module 'node-turn' {
  import type { Socket } from 'node:dgram';
  import type { EventEmitter } from 'node:events';

  interface Allocation {
    sockets: Socket[];
    timer: NodeJS.Timeout;
  }

  interface TurnSettings {
    listeningIps: string[];
    relayIps: string[];
    authMech: 'long-term';
    realm: string;
    credentials: Record<string, string>;
  }

  export default class TurnServer extends EventEmitter {
    constructor(settings: TurnSettings);
    allocations: Record<string, Allocation>;
    network: { listeningPort: number; sockets: Socket[] };
    start(): void;
    stop(): void;
  }
}
