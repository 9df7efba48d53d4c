import type { ActionName, SentAction } from '../../../../protocol/conference.ts';

export type OwnAction = { [Name in ActionName]: Omit<SentAction<Name>, 'destination'> }[ActionName];

/** Sends an action about the own sessions. */
export type SendOwnAction = (action: OwnAction) => void;
