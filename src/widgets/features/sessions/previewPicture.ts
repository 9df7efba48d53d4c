import type { ScheduledCall } from '../../../protocol/sessions.ts';

/** Where the picture of a call is, for who holds this invitation; nothing for a call without one. */
export function previewPictureOf(
  { joinPreviewImage, callID }: Pick<ScheduledCall, 'joinPreviewImage' | 'callID'>,
  inviteID: string,
  server: string,
): string | undefined {
  if (!joinPreviewImage) return;
  const path = [joinPreviewImage._id, callID, inviteID].map(encodeURIComponent).join('/');
  return `${server}/api/files/scheduledCallFile/${path}`;
}
