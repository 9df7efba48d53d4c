import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { FileRecord } from '../../../src/protocol/files.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { StoredUser } from '../../core/records.ts';
import { forbidden, notFound, signedIn } from '../../core/request.ts';
import { createFileAccess } from './fileAccess.ts';
import { createFileStore } from './fileStore.ts';
import { createFormerFiles } from './formerFiles.ts';
import { createFileLists } from './lists.ts';
import { serveFile, signedInReader, UPLOAD_RULES } from './transfer.ts';
import { createUploads } from './uploads.ts';

const MOST_SHARES = 1000;
const LISTING = { work: 5 };

export const files: ApiFamily = (route, platform) => {
  const { notifications, records, service } = platform;
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);
  const former = service(createFormerFiles);
  const lists = service(createFileLists);
  const uploads = service(createUploads);

  function stored(id: string) {
    const record = fileStore.get(id);
    if (!record) throw notFound();
    return record;
  }

  function readable(id: string, user: StoredUser) {
    const record = stored(id);
    if (!access.mayRead(record, user)) throw forbidden();
    return record;
  }

  /** What is done to a thumbnail is meant for its file. */
  const meant = (id: string) => fileStore.baseOf(stored(id));

  const change = (file: FileRecord, metadata: FileRecord['metadata']) =>
    fileStore.update({ ...file, metadata: { ...file.metadata, ...metadata } });

  function ofCall(c: Context, callID: string, kind: 'images' | 'videos') {
    if (!access.seesCall(callID, signedIn(c, platform))) throw notFound();
    return lists.ofCall(callID, kind);
  }

  const download = (c: Context, id: string) =>
    serveFile(c, readable(id, signedInReader(c, platform)), fileStore);

  route('GET /api/files/config', (c) => {
    signedIn(c, platform);
    return UPLOAD_RULES;
  });

  // Uploads have limits of their own, by the kind of file.
  route('POST /api/files', { largestBody: Infinity }, (c) => uploads.receive(c));

  route('GET /api/files/photos', LISTING, (c) => lists.ofUser(signedIn(c, platform), 'images'));
  route('GET /api/files/videos', LISTING, (c) => lists.ofUser(signedIn(c, platform), 'videos'));
  // The client turns photos and videos round; documents stay in this order.
  route('GET /api/files/documents', LISTING, (c) =>
    lists.ofUser(signedIn(c, platform), 'documents').toReversed(),
  );
  route('GET /api/files/callphotos/:callID', LISTING, (c) =>
    lists.withThumbnails(ofCall(c, c.req.param('callID'), 'images')),
  );
  route('GET /api/files/callvideos/:callID', LISTING, (c) => ofCall(c, c.req.param('callID'), 'videos'));

  route('GET /api/files/info/:id', (c) => readable(c.req.param('id'), signedIn(c, platform)));
  route('GET /api/files/get/:id', (c) => download(c, c.req.param('id')));
  route('GET /api/files/:id', (c) => download(c, c.req.param('id')));

  route(
    'PUT /api/files/:id',
    { who: signedIn, body: { metadata: { sharedWith: ['text'] } }, ...LISTING },
    (c, { user: { _id: owner, name }, body: { metadata } }) => {
      const wanted = metadata?.sharedWith;
      if (!wanted || wanted.length > MOST_SHARES) throw new HTTPException(400, { message: 'InvalidBody' });
      const before = meant(c.req.param('id'));
      if (before.metadata?.owner !== owner) throw forbidden();

      const people = [...new Set(wanted)].flatMap((id) =>
        id === owner ? [] : (records.users.get(id) ?? []),
      );
      const file = change(before, { sharedWith: people.map(({ _id }) => _id) });
      for (const person of people.filter(({ _id }) => !before.metadata?.sharedWith?.includes(_id))) {
        notifications.notify(person, 'file', { partner: { name }, file });
      }
      return file;
    },
  );

  route('DELETE /api/files/sharedFile/:id', (c) => {
    const { _id: asker } = signedIn(c, platform);
    const file = meant(c.req.param('id'));
    const { sharedWith } = file.metadata ?? {};
    if (!sharedWith?.includes(asker)) throw notFound();
    change(file, { sharedWith: sharedWith.filter((id) => id !== asker) });
  });

  route('DELETE /api/files/referencedFile/:id', (c) => {
    const user = signedIn(c, platform);
    const file = meant(c.req.param('id'));
    const { callID } = file.metadata ?? {};
    if (!callID || !access.seesCall(callID, user)) throw notFound();
    change(file, { callID: undefined });
  });

  route('DELETE /api/files/:id', async (c) => {
    const user = signedIn(c, platform);
    const file = meant(c.req.param('id'));
    if (!access.mayDelete(file, user)) throw forbidden();
    await former.remove(file._id);
  });
};
