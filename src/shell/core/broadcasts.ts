import type { CallJoined, CallMessage, CallRole, ServiceSessionError } from '../../protocol/calls.ts';
import type { Party } from '../../protocol/connection.ts';
import type { FromServer, ToShell, ToWidgets } from '../../protocol/contract.ts';
import type { OfCallControl } from '../../protocol/ringing.ts';
import type { Events } from '../../shared/events.ts';
import type { SignallingNews } from './call/signalling.ts';

/** Events of the server that go on to the whole shell as they came. */
type PassedOn = Pick<
  FromServer,
  | 'connection:userConnected'
  | 'connection:userDisconnected'
  | 'connection:otherInstanceLoggedIn'
  | 'callControl:callInformation'
  | 'callControl:userJoined'
  | 'callControl:userReconnected'
  | 'callControl:userDisconnect'
  | 'callControl:notFoundAnymore'
  | `callControl:${ServiceSessionError}`
>;

/**
 * Messages between the shell's services and pages that don't know each other, named `<sender>:<event>`. These are the
 * ones that the core sends or hears; a feature adds its own in its folder, with `declare module`.
 */
export interface BroadcastMessages extends PassedOn, OfCallControl<SignallingNews> {
  'AUTH:USER_LOGGED_IN': void;
  /** The person signs out; until the next broadcast everything still goes out under their name. */
  'AUTH:SIGNING_OUT': void;
  'AUTH:RESET': void;
  'SIDENAVIGATION:ACTION:OPEN': void;
  'SIDENAVIGATION:ACTION:CLOSE': void;
  /** The start has succeeded. */
  'application:started': void;
  'availabilty:directive:close': void;
  'callControl:START:whiteboard:empty': { multiple: boolean } | undefined;
  /** The server wants this sender's camera off. */
  'callControl:STOPSENDING': void;
  /** This client took over. */
  'callControl:cameraClaimed': { screen: true } | undefined;
  /** Another member took over from this client. */
  'callControl:cameraHasBeenClaimed': void;
  /** Another member took over from a third. */
  'callControl:senderChanged': void;
  'callControl:senderVideoConnected': void;
  'callControl:senderVideoConnecting': void;
  'callControl:senderVideoNotConnected': void;
  'callControl:receiverVideoConnected': void;
  'callControl:multiPointPartnerConnecting': void;
  'callControl:triggeredSnapshot': Party;
  'callControl:savedSnapshot': Party;
  'callControl:MUTEVIDEO': Party | undefined;
  'callControl:onToggleMicrophone': void;
  /** A tool that covered the conference has closed; true when it had muted the picture. */
  'callControl:conferenceVisible': boolean;
  'callControl:callEnded': 'callEnded';
  'callControl:callEstablished': CallJoined;
  /** Somebody has entered this client's number; the page that joins their call is on its way. */
  'callControl:serviceSessionRequested': void;
  'callControl:callTrigger': void;
  'callControl:changeRole': CallRole;
  /** Somebody pointed at the conference's picture; the content is still to be checked. */
  'conference:point': unknown;
  'conference:rcMessengerOtherInstanceLoggedIn': void;
  'conference:stoppedRecording': void;
  'conference:updateRecordingDisabled': boolean;
  'connection:refreshedServiceInformation': ToWidgets['settings:service-information'];
  /** The person wants to see a page, perhaps from something that lies above it. */
  'feature:pageOpened': void;
  'features:updated': void;
  /** Devices or quality were saved; true when the list of devices is news too. */
  'mediasettings:update': boolean;
  'notification:center:open': void;
  'notification:center:close': void;
  'notification:status': { read: boolean };
  /** Resolved when a screen of the desktop has been chosen and stored. */
  'screenShare:choose': { resolve(chosen: void): void; reject(reason: unknown): void };
  'products:share-file-in-conference': ToShell['products:share-file-in-conference'];
  'sidenavConference:close': void;
  /** A call message of a registered module; its body is still to be checked. */
  [name: `callControl:${'INVITE' | 'MESSAGE' | 'BYE'}:${string}`]: CallMessage;
  [name: `callControl:START:${string}`]: Record<string, unknown> | undefined;
  /** A feature's dialog ended, with its result or its reason. */
  [name: `${string}:DIALOG:${'SUCCESS' | 'REJECT'}`]: unknown;
}

export type Broadcasts = Events<BroadcastMessages>;
