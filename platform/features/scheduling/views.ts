import type { CallInvitation, ScheduledCall } from '../../../src/protocol/sessions.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { ownerOf } from '../calls/owner.ts';
import { invitationsOf, typeOf } from '../calls/plan.ts';
import type { StoredCall } from '../calls/table.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createNotes } from '../records/notes.ts';
import { openDetails } from './table.ts';

interface Viewer {
  user?: StoredUser;
  /** The invitation that they came by. */
  inviteID?: string;
}

const written = (date?: number) => (date === undefined ? undefined : new Date(date).toISOString());

/** A call as somebody may see it. */
export function createViews({ records, service }: Platform) {
  const conferences = service(createConferences);
  const fileStore = service(createFileStore);
  const details = openDetails(records);
  const notes = service(createNotes);

  /** A link lets in, so only the owner learns the others'. A guest learns of nobody else at all. */
  function seenInvitations(call: StoredCall, viewer: Viewer): CallInvitation[] {
    const isOwner = viewer.user?._id === ownerOf(records, call)._id;
    return invitationsOf(call).flatMap(({ inviteID, user: userID, email }) => {
      const isOwn = inviteID === viewer.inviteID || (userID !== undefined && userID === viewer.user?._id);
      const account = records.users.get(userID ?? '');
      if ((!viewer.user && !isOwn) || (!account && !email)) return [];
      const user = account && { _id: account._id, name: account.name, email: account.email };
      return { inviteID: isOwn || isOwner ? inviteID : undefined, user, email };
    });
  }

  return (call: StoredCall, viewer: Viewer): ScheduledCall => {
    const { _id, plan, defaultInvitationID } = call;
    // People with a link to a scheduled call read the text of its invitation.
    const { title, description } = plan ? call : notes.of(call);
    const { html = '', location = '', picture = '' } = details.get(_id) ?? {};
    const startDate = plan?.startDate ?? call.startedAt ?? call.createdAt;
    const { numParticipants, hasEnded, isRecordingOrRequestingRecording } = conferences.joinInformation(call);
    return {
      _id,
      callID: _id,
      type: typeOf(call),
      title,
      short_description: description,
      long_description_html: html,
      location,
      startDate: new Date(startDate).toISOString(),
      targetEndDate: written(plan?.targetEndDate),
      unlockDate: written(plan?.unlockDate ?? startDate),
      owner: ownerOf(records, call),
      defaultInvitationID,
      invitations: seenInvitations(call, viewer),
      // People with the link need nobody else's name, address or service number.
      participants: call.participants.map(() => ({})),
      isActive: plan ? Boolean(numParticipants) : Boolean(call.startedAt) && !hasEnded,
      isRecording: isRecordingOrRequestingRecording,
      waitingArea: plan?.waitingArea,
      trainingCall: plan?.trainingCall,
      joinPreviewImage: fileStore.get(picture) ?? null,
    };
  };
}
