import type { Context } from 'hono';

import type { ApiFamily } from '../../core/api.ts';
import { nameInHead } from '../../core/documents/download.ts';
import { forbidden, notFound, signedIn } from '../../core/request.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { memberOf } from '../calls/conference/memory.ts';
import { createFileStore } from '../files/fileStore.ts';
import { serveFile, signedInReader } from '../files/transfer.ts';
import { createSharedFiles } from './sharedFiles.ts';

export const filesInCalls: ApiFamily = (route, platform) => {
  const conferences = platform.service(createConferences);
  const fileStore = platform.service(createFileStore);
  const sharedFiles = platform.service(createSharedFiles);

  function callOf(member: string | undefined, callID: string) {
    const conference = conferences.find(callID);
    if (!member || !conference || !memberOf(conference, member)) throw forbidden();
    return conference;
  }

  function readerOf(c: Context) {
    const serviceToken = c.req.query('service_token');
    if (!serviceToken) return signedInReader(c, platform).email;
    const serviceId = platform.serviceNumbers.find(serviceToken)?.serviceId;
    // Boards name the service token for users, too, whom the call knows by their address.
    return serviceId && (platform.presence.clientOf(serviceId)?.sender.id ?? serviceId);
  }

  route('POST /api/files/sharedFileInCall/:callID/:id', (c) => {
    const { callID, id } = c.req.param();
    const user = signedIn(c, platform);
    const isShared = sharedFiles.share(callOf(user.email, callID), id, user);
    if (!isShared) throw notFound();
  });

  route('GET /api/files/sharedFileInCall/:callID/:id', (c) => {
    const { callID, id } = c.req.param();
    const file = sharedFiles.find(callOf(readerOf(c), callID), id);
    if (!file) throw notFound();
    // The others know no more than its address, and may save it.
    c.header('Content-Disposition', `inline; ${nameInHead(file.filename)}`);
    return serveFile(c, file, fileStore);
  });
};
