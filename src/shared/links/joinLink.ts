/** What brings others into a call. */
export const joinLink = (server: string, callID: string, inviteID?: string | null): string =>
  [server, 'join', callID, inviteID].filter(Boolean).join('/');
