import type { CallJoined, CallRole } from './calls.ts';
import type { Party } from './connection.ts';

/** The subject of a call. Clients check each field before they show it. */
export interface CallPayload {
  _id?: string;
  name?: string;
  type?: { name?: string } | null;
  readableFields?: string;
}

export interface CallInvite {
  from: Party;
  /** For a forwarded call, the person who was called first. */
  origin?: Party;
  to: Party;
  date: string;
  method: 'INVITE';
  payload?: CallPayload | null;
  /** Set in an invitation into a running call. */
  body?: { callID: string };
}

export interface CallAnswer {
  /** The accepts name the role that each takes in the call. */
  from: Party & { role?: CallRole };
  to: Party & { role?: CallRole };
  date: string;
  method: 'OK' | 'CANCEL' | 'BUSY';
  body?: { callID: string };
}

/** Somebody to call, by one address or the other. `role` is that of the account. */
export interface Callee {
  id?: string;
  email?: string;
  name?: string;
  role?: string;
}

export interface CallRedirect {
  origin: Party;
  forward: Callee;
  payload?: CallPayload | null;
}

export interface PushCallAnswer {
  acceptFrom: string;
  from: Party;
  to: Party;
}

/** The server relays these under their own name. */
export interface RelayedSignals {
  CALLINVITE: CallInvite;
  MULTIPOINTCALLINVITE: CallInvite;
  CALLCANCEL: CallAnswer;
  MULTIPOINTCALLCANCEL: CallAnswer;
  DECLINECALL: CallAnswer;
  DECLINEMULTIPOINTCALL: CallAnswer;
  ACCEPTCALL: CallAnswer;
  ACCEPTMULTIPOINTCALL: CallAnswer;
  BUSY: CallAnswer;
}

export interface ClientSignals extends RelayedSignals {
  INVITETIMEOUT: CallInvite;
  PUSHCALLACCEPT: PushCallAnswer;
  PUSHCALLDECLINE: PushCallAnswer;
}

export interface ServerSignals extends RelayedSignals {
  USERABSENCE: void;
  USERNOTPRESENT: void;
  REDIRECTCALL: CallRedirect;
  /** The callee's phone is being woken. */
  PUSHCALLSTART: { to: Party; multi?: boolean };
  PUSHCALLACCEPTED: { from: Pick<Party, 'id'> };
  PUSHCALLDECLINED: { from: Pick<Party, 'id'> };
}

export type OfCallControl<Signals> = {
  [Name in keyof Signals & string as `callControl:${Name}`]: Signals[Name];
};

/** Somebody who waits to be let into a call. */
export interface JoinRequest {
  id: string;
  name: string;
  email: string;
  /** Set while the request is open. */
  inviteID?: string;
  /** It was answered already. */
  invited?: boolean;
}

declare module './contract.ts' {
  interface ToServer extends OfCallControl<ClientSignals> {
    'scheduling:get-invitations': { from: Party; callID: string };
    'scheduling:invite-response': { from: Party; email: string; callID: string; isAllowedToJoin: boolean };
  }
  interface FromServer extends OfCallControl<ServerSignals> {
    'callControl:multipointCallJoined': CallJoined;
    'scheduling:invitations': JoinRequest[];
  }
}
