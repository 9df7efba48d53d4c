import type { ConferenceState } from '../../../../protocol/conference.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { copyByCommand } from '../../../../shared/copyText.ts';
import { joinLink } from '../../../../shared/links/joinLink.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createNotices } from '../notices/notices.ts';

/** The invitation link of a call on the server that the shell has stored. Throws when it has stored none. */
function conferenceLink({ callID, inviteID }: Pick<ConferenceState, 'callID' | 'inviteID'>): string {
  const { hostname } = fieldsOf(JSON.parse(localStorage.getItem('ngStorage-credentials') ?? '{}'));
  if (!hostname || typeof hostname !== 'string') throw new Error('No server address is stored.');
  return joinLink(hostname, callID, inviteID);
}

export function copyConferenceLink({
  createLogger,
  service,
  widgetsStore,
}: Pick<Widgets, 'createLogger' | 'service' | 'widgetsStore'>): void {
  try {
    const isCopied = copyByCommand(conferenceLink(conferenceSlice.of(widgetsStore.getState()).call));
    service(createNotices).showCustomSnackbar(isCopied ? 'COPY_LINK' : 'COPY_LINK_ERROR');
  } catch (error) {
    createLogger('Conference UI').error(error);
  }
}
