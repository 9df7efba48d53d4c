import type { CallJoined, CallRole, ServiceSessionError } from '../../protocol/calls.ts';
import type { FromServer, ToWidgets } from '../../protocol/contract.ts';
import type { Events } from '../../shared/events.ts';

/** Events of the server that go on to the whole shell as they came. */
type PassedOn = Pick<
  FromServer,
  | 'connection:userConnected'
  | 'connection:userDisconnected'
  | 'connection:otherInstanceLoggedIn'
  | 'callControl:userJoined'
  | 'callControl:notFoundAnymore'
  | `callControl:${ServiceSessionError}`
>;

/**
 * Messages between the shell's services and pages that don't know each other, named `<sender>:<event>`. These are the
 * ones that the core sends or hears; a feature adds its own in its folder, with `declare module`.
 */
export interface BroadcastMessages extends PassedOn {
  'AUTH:USER_LOGGED_IN': void;
  'AUTH:RESET': void;
  'SIDENAVIGATION:ACTION:OPEN': void;
  'SIDENAVIGATION:ACTION:CLOSE': void;
  'availabilty:directive:close': void;
  'callControl:START:whiteboard:empty': void;
  'callControl:callEnded': 'callEnded';
  'callControl:callEstablished': CallJoined;
  'callControl:callTrigger': void;
  'callControl:changeRole': CallRole;
  'conference:rcMessengerOtherInstanceLoggedIn': void;
  'connection:refreshedServiceInformation': ToWidgets['settings:service-information'];
  'features:updated': void;
  'notification:center:open': void;
  'notification:center:close': void;
  'notification:status': { read: boolean };
  /** A feature's dialog ended, with its result or its reason. */
  [name: `${string}:DIALOG:${'SUCCESS' | 'REJECT'}`]: unknown;
}

export type Broadcasts = Events<BroadcastMessages>;
