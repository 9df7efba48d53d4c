/** A call that a push message brought before the server's own signalling; empty when none is pending. */
export interface CallTrigger {
  id: string;
  name: string;
  accepted: boolean;
  /** The person answered; the answer may be sent. */
  ready: boolean;
}

/** What the page holds from before the shell's services exist: push messages and launch links arrive that early. */
export interface PageRecords {
  deviceReady: { ready: boolean };
  noxaAppStarted: boolean;
  notifications: { pushToken: string; pushType: string };
  intent: { type: string; body: unknown };
  callTrigger: CallTrigger | null;
  launchurl: string;
  /** A sign-in that came with the start, but that nobody here awaits, or that takes somebody's place. */
  offer?: { token: string; isAwaited: boolean };
}
