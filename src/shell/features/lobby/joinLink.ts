import type { CallAccess } from '../../../protocol/calls.ts';

/** What brings others into a call. */
export const joinLink = (server: string, { callID, defaultInvitationID }: CallAccess): string =>
  [server, 'join', callID, defaultInvitationID].filter(Boolean).join('/');
