import { buffer } from 'node:stream/consumers';

import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';
import { HTTPException } from 'hono/http-exception';

import type { SnapshotUpload } from '../../../src/protocol/snapshots.ts';
import type { ApiFamily } from '../../core/api.ts';
import { forbidden, notFound, SERVICE_COOKIE, signedIn, tokenOf } from '../../core/request.ts';
import { createCalls } from '../calls/calls.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createCallRecords } from '../records/callRecords.ts';
import { pictureIn } from './picture.ts';

const LARGEST_BODY = 20 * 1024 * 1024;
const MOST_IN_A_CALL = 500;

type Upload = Partial<Record<keyof SnapshotUpload, string | null>>;

export const snapshots: ApiFamily = (route, platform) => {
  const calls = platform.service(createCalls);
  const callRecords = platform.service(createCallRecords);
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

  /** Refuses strangers before their picture is read, which is large. Only the record around it can name a guest without a cookie. */
  function admit(c: Context, mayHaveNeither = false) {
    if (tokenOf(c)) signedIn(c, platform);
    else if (!mayHaveNeither && !platform.serviceNumbers.find(getCookie(c, SERVICE_COOKIE) ?? '')) {
      throw forbidden();
    }
  }

  /** The call that the sender is or was a member of: their picture may come after they have left. */
  function callOf(c: Context, { callID, id, socketID }: Upload) {
    const sender = senderOf(c, id ?? '', socketID);
    const call = calls.get(callID ?? '');
    const account = tokenOf(c) ? signedIn(c, platform)._id : undefined;
    const wasIn = call?.participants.some(({ id, user }) => (user ? user === account : id === sender));
    if (!sender || !call || !wasIn) throw forbidden();
    if ((call.snapshots?.length ?? 0) >= MOST_IN_A_CALL) {
      throw new HTTPException(413, { message: 'TooManySnapshots' });
    }
    return call._id;
  }

  /** A member has got it, so its sender knows its name. */
  const isPublished = (callID: string, filename: string) =>
    conferences
      .find(callID)
      ?.state.activeArea.participants.some(({ live }) => live.files.some(({ name }) => name === filename));

  /**
   * The call's newest picture, if its sender has missed the answer, and sends it again. A shared screen that stands still
   * gives the same picture twice: whoever waits for the second one waits for a new name.
   */
  async function unansweredIfSame(callID: string, owner: string | undefined, content: Buffer) {
    const filename = calls.get(callID)?.snapshots?.at(-1);
    if (!filename || isPublished(callID, filename)) return undefined;
    const file = fileStore.get(filename.split('.')[0]!);
    const isSame =
      file && file.metadata?.owner === owner && content.equals(await buffer(fileStore.open(file)));
    return isSame ? filename : undefined;
  }

  /** The picture becomes a file of its maker and of the call's members. Guests have no files, so theirs belongs to the call alone. */
  async function store(c: Context, { data }: Upload, name: 'snapshot' | 'whiteboard', callID?: string) {
    const owner = callID && !tokenOf(c) ? undefined : signedIn(c, platform)._id;
    const picture = pictureIn(data ?? '');
    if (!picture) throw new HTTPException(415, { message: 'NoPicture' });
    const { content, contentType, extension } = picture;
    const known = callID && (await unansweredIfSame(callID, owner, content));
    if (known) return { filename: known };
    const sharedWith = callRecords.usersOf(callID ?? '').filter((user) => user !== owner);
    const metadata = { callID, owner, sharedWith, original: name === 'snapshot' };
    const file = await fileStore.save(content, { filename: `${name}.${extension}`, contentType, metadata });
    const filename = `${file._id}.${extension}`;
    if (callID) calls.addSnapshot(callID, filename);
    return { filename };
  }

  route(
    'POST /api/snapshots',
    {
      who: (c) => admit(c, true),
      body: { callID: 'text', socketID: 'text', id: 'text', data: 'text' },
      largestBody: LARGEST_BODY,
    },
    (c, { body }) => store(c, body, 'snapshot', callOf(c, body)),
  );

  route(
    'POST /api/snapshots/save',
    { who: (c) => admit(c), body: { callID: 'text', id: 'text', data: 'text' }, largestBody: LARGEST_BODY },
    (c, { body }) => store(c, body, 'whiteboard', body.callID ? callOf(c, body) : undefined),
  );

  // It is loaded as a picture, by guests too: the name that nobody can guess is all that guards it.
  route('GET /api/snapshots/:callID/:filename', async (c) => {
    const { callID, filename } = c.req.param();
    const [id = ''] = filename.split('.');
    const file = calls.get(callID)?.snapshots?.includes(filename) && fileStore.get(id);
    if (!file) throw notFound();
    const size = await fileStore.size(file);
    return c.body(fileStore.read(file, { start: 0, end: size - 1 }), 200, {
      'Content-Type': file.contentType,
      'Content-Length': String(size),
      'Cache-Control': 'private, max-age=3600',
    });
  });
};
