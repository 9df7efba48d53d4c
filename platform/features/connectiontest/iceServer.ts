/** A STUN or TURN server. It keeps its port when it is started again. */
export interface IceServer {
  start(): Promise<number>;
  stop(): void;
}
