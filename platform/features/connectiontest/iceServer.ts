/** Answers browsers that look for their ways to others. It keeps its port when it is started again. */
export interface IceServer {
  start(): Promise<number>;
  stop(): void;
}
