import type { Shell } from '../../../core/shell.ts';
import { sharedFileAddress } from '../sharedAddress.ts';
import { createPdfviewerService, createVideoSessionPlayerService } from './syncService.ts';

/** Opens a product's file for the whole call, in the tool that its type needs. */
export function shareProductFiles(shell: Shell): void {
  const { broadcasts, callControl, http, logger, storage, toast } = shell;

  async function draw(callID: string, id: string) {
    await http.call('POST /api/files/sharedFileInCall/:callID/:id', { callID, id });
    if (callControl.getCallID() !== callID) return;
    const picture = { data: sharedFileAddress(storage.data.credentials.hostname, callID, { _id: id }) };
    callControl.sendBroadcastCallMessage('whiteboard', 'INVITE', picture);
    callControl.startModule('whiteboard', picture);
  }

  broadcasts.on('products:share-file-in-conference', ({ fileID, fileType }) => {
    const callID = callControl.getCallID();
    const file = { _id: fileID, url: `${storage.data.credentials.hostname}/api/files/get/${fileID}` };
    if (fileType === 'application') shell.service(createPdfviewerService).sync(file, callID);
    if (fileType === 'video') shell.service(createVideoSessionPlayerService).sync(file, callID);
    if (fileType !== 'image') return;
    draw(callID, fileID).catch((error: unknown) => {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
    });
  });
}
