/** How the registrar answers a client that renews its registration. */
export type Renewal = 200 | 403 | 503;

/** What is broken on purpose, so that it can be tried how clients recover. */
export interface Troubles {
  /** No sound or picture gets through, while calls are still answered. */
  isPathCut: boolean;
  /** While it is set, registrations are so brief that a renewal comes within seconds. */
  renewal?: Renewal;
}
