import { useState } from 'react';

import type { ScheduledCall } from '../../../protocol/sessions.ts';
import { useWidgets } from '../../app/useWidgets.ts';

import './previewPicture.css';

/** The picture of a scheduled call, which the server shows to who holds an invitation. */
export function PreviewPicture({ call, inviteID }: { call: ScheduledCall; inviteID: string }) {
  const server = useWidgets().platformService.host.url;
  const [isLost, setLost] = useState(false);
  if (!call.joinPreviewImage || isLost) return null;
  const path = [call.joinPreviewImage._id, call.callID, inviteID].map(encodeURIComponent).join('/');
  return (
    <img
      className="preview-picture"
      src={`${server}/api/files/scheduledCallFile/${path}`}
      alt=""
      onError={() => setLost(true)}
    />
  );
}
