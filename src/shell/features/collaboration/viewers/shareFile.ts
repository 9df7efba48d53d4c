import { deliver } from '../../../../shared/requests/deliver.ts';
import type { Shell } from '../../../core/shell.ts';
import { sharedFileAddress } from '../sharedAddress.ts';
import { createPdfviewerService, createVideoSessionPlayerService } from './syncService.ts';

/** Opens a stored picture on the whiteboard of every member. */
export async function shareInWhiteboard(shell: Shell, id: string): Promise<void> {
  const { callControl, http, line, logger, ofSignIn, storage, toast } = shell;
  const callID = callControl.getCallID();
  try {
    await deliver(() => http.call('POST /api/files/sharedFileInCall/:callID/:id', { callID, id }), {
      line,
      signal: ofSignIn().life,
    });
  } catch (error) {
    logger.error(error);
    return void toast.show({ text: 'general.label.error', type: 'error' });
  }
  if (callControl.getCallID() !== callID) return;
  const data = sharedFileAddress(storage.data.credentials.hostname, callID, { _id: id });
  callControl.startModule('whiteboard', { data });
}

/** Opens a product's file for the whole call, in the tool that its type needs. */
export function shareProductFiles(shell: Shell): void {
  const { broadcasts, callControl, storage } = shell;

  broadcasts.on('products:share-file-in-conference', ({ fileID, fileType }) => {
    const callID = callControl.getCallID();
    const file = { _id: fileID, url: `${storage.data.credentials.hostname}/api/files/get/${fileID}` };
    if (fileType === 'application') shell.service(createPdfviewerService).sync(file, callID);
    if (fileType === 'video') shell.service(createVideoSessionPlayerService).sync(file, callID);
    if (fileType === 'image') void shareInWhiteboard(shell, fileID);
  });
}
