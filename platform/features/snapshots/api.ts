import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';
import { HTTPException } from 'hono/http-exception';

import type { ApiFamily } from '../../core/api.ts';
import { SERVICE_COOKIE, signedIn, tokenOf } from '../../core/request.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { createFileStore } from '../files/fileStore.ts';
import { pictureIn } from './picture.ts';

const LARGEST_BODY = 20 * 1024 * 1024;
const MOST_IN_A_CALL = 500;

export const snapshots: ApiFamily = (route, platform) => {
  const calls = platform.service(createCalls);
  const conferences = platform.service(createConferences);
  const fileStore = platform.service(createFileStore);

  /** A guest has no token: the id of their connection, or their client's cookie, tells who they are. */
  function senderOf(c: Context, id: string, socketID?: string | null) {
    if (tokenOf(c)) return signedIn(c, platform).email;
    const known = platform.presence.clientOf(id);
    const isTheirs =
      known && (known.client.id === socketID || known.serviceToken === getCookie(c, SERVICE_COOKIE));
    return isTheirs && !known.sender.user ? id : undefined;
  }

  route(
    'POST /api/snapshots',
    async (c, sent) => {
      const body = await sent.body({ callID: 'text', socketID: 'text', id: 'text', data: 'text' });
      const sender = senderOf(c, body.id ?? '', body.socketID);
      const conference = conferences.find(body.callID ?? '');
      if (!sender || !conference?.members.has(sender)) throw new HTTPException(403, { message: 'Forbidden' });
      const picture = pictureIn(body.data ?? '');
      if (!picture) throw new HTTPException(415, { message: 'NoPicture' });
      if ((conference.call.snapshots?.length ?? 0) >= MOST_IN_A_CALL) {
        throw new HTTPException(413, { message: 'TooManySnapshots' });
      }

      const { content, contentType, extension } = picture;
      const metadata = { callID: conference.call._id };
      const file = await fileStore.save(content, {
        filename: `snapshot.${extension}`,
        contentType,
        metadata,
      });
      const filename = `${file._id}.${extension}`;
      conference.call = calls.addSnapshot(conference.call, filename);
      return { filename };
    },
    { largestBody: LARGEST_BODY },
  );

  // It is loaded as a picture, by guests too: the name that nobody can guess is all that guards it.
  route('GET /api/snapshots/:callID/:filename', async (c) => {
    const { callID, filename } = c.req.param();
    const [id = ''] = filename.split('.');
    const file = calls.get(callID)?.snapshots?.includes(filename) && fileStore.get(id);
    if (!file) throw new HTTPException(404, { message: 'NotFound' });
    const size = await fileStore.size(file);
    return c.body(fileStore.read(file, { start: 0, end: size - 1 }), 200, {
      'Content-Type': file.contentType,
      'Content-Length': String(size),
      'Cache-Control': 'private, max-age=3600',
    });
  });
};
