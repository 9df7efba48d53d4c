import type { Events } from '../../shared/events.ts';

/**
 * Messages between the shell's services and pages that don't know each other, named `<sender>:<event>`:
 * `AUTH:USER_LOGGED_IN`, `AUTH:RESET`, `features:updated`, `callControl:callEstablished`, `callControl:callEnded` …
 */
export type Broadcasts = Events;
