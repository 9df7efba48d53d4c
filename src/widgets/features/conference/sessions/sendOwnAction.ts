import type { ActionName, SentAction } from '../../../../protocol/conference.ts';

export type OwnAction = { [Name in ActionName]: Omit<SentAction<Name>, 'destination'> }[ActionName];

/** Sends an action about this client's own media sessions. */
export type SendOwnAction = (action: OwnAction) => void;
