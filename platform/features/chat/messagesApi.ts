import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import { DELETION_TIME, LONGEST_MESSAGE, MOST_ATTACHMENTS } from '../../../src/protocol/chat.ts';
import type { FileRecord } from '../../../src/protocol/files.ts';
import type { ApiFamily } from '../../core/api.ts';
import { forbidden, invalidBody, notFound } from '../../core/request.ts';
import { writeIfRoom } from '../../core/space.ts';
import { MINUTE } from '../../core/time.ts';
import { createFileAccess } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { partsOf, readText } from '../files/multipart.ts';
import { receiveFile, serveFile, signedInReader } from '../files/transfer.ts';
import { createAdmission } from './admission.ts';
import { createChats } from './chats.ts';
import { createMessages, LONGEST_ID } from './messages.ts';
import { filesOf } from './table.ts';

const LARGEST_PAGE = 500;

/** The files, the text, the type and the author's own id. */
const MOST_PARTS = MOST_ATTACHMENTS + 3;

const UPLOAD_TYPES = ['voice', 'image', 'media', '3dmodel', 'audio', 'video', 'file', 'document'];

const TYPES_BY_CONTENT: [RegExp, string][] = [
  [/^image\//, 'image'],
  [/^video\//, 'video'],
  [/^audio\//, 'audio'],
  [/^application\/pdf$/, 'document'],
];

function typeOf(files: FileRecord[]): string {
  const [type = 'file', ...others] = new Set(
    files.map(({ contentType }) => TYPES_BY_CONTENT.find(([kind]) => kind.test(contentType))?.[1]),
  );
  return others.length > 0 ? 'media' : type;
}

function wholeNumber(text = '0') {
  if (!/^\d{1,9}$/.test(text)) throw new HTTPException(400, { message: 'InvalidQuery' });
  return Number(text);
}

export const messagesApi: ApiFamily = (route, platform) => {
  const { presence, service } = platform;
  const chats = service(createChats);
  const messages = service(createMessages);
  const admitted = service(createAdmission);
  const fileStore = service(createFileStore);
  const { tables } = chats;

  service(createFileAccess).keep({
    holds: ({ _id }) => tables.uses.count('file', _id) > 0,
    mayRead: ({ _id }, user) =>
      chats.hasChat(user) &&
      tables.uses.where('file', _id).some(({ chat }) => chats.memberOf(chat, user._id)),
    // Files go with their message only.
    mayDelete: () => false,
  });

  // If the platform was killed during an upload, the file would stay among its sender's photos for ever.
  for (const { _id } of tables.uploads.all()) {
    tables.uploads.remove(_id);
    if (tables.uses.count('file', _id) === 0) fileStore.remove(_id).catch(console.error);
  }

  function messageIn(chat: string, id: string) {
    const message = tables.messages.get(id);
    if (message?.chat !== chat) throw notFound();
    return message;
  }

  route('GET /api/chats/:id/messages', { work: 5 }, (c, { query }) => {
    const { user, chat } = admitted.member(c, c.req.param('id'));
    const limit = Math.min(wholeNumber(query.limit ?? '50'), LARGEST_PAGE);
    const offset = wholeNumber(query.offset);
    // Clients name only those of the read messages that they have loaded.
    if (!query.peek) writeIfRoom(() => messages.markChatRead(chat._id, user._id));
    const page = query.anchor
      ? tables.messages.around('chat', chat._id, query.anchor, limit)
      : tables.messages.latest('chat', chat._id, limit, offset);
    return { docs: page.map(chats.asMessage), count: tables.messages.count('chat', chat._id) };
  });

  async function upload(c: Context, chat: string) {
    const { user } = admitted.member(c, chat);
    const files: FileRecord[] = [];
    const fields = new Map<string, string>();
    const removeFiles = () => Promise.all(files.map(({ _id }) => fileStore.remove(_id)));
    try {
      let parts = 0;
      for await (const part of partsOf(c.req.raw)) {
        if (++parts > MOST_PARTS) throw new HTTPException(413, { message: 'TooLarge' });
        if (part.filename === undefined) fields.set(part.name, await readText(part.content));
        else if (part.name === `file[${files.length}]`) {
          const file = await receiveFile(part, user._id, fileStore);
          tables.uploads.save({ _id: file._id });
          files.push(file);
        } else throw invalidBody();
      }
      // A form makes two characters of every line's end.
      const textContent = fields.get('textContent')?.replaceAll('\r\n', '\n') ?? '';
      const type = fields.get('type') ?? typeOf(files);
      const hasFiles = files.length > 0 && files.length <= MOST_ATTACHMENTS;
      if (!hasFiles || textContent.length > LONGEST_MESSAGE || !UPLOAD_TYPES.includes(type))
        throw invalidBody();

      // A long upload may outlast the membership.
      admitted.member(c, chat);
      const uuid = fields.get('uuid')?.slice(0, LONGEST_ID);
      const known = messages.sentAs(uuid, user);
      if (known) {
        await removeFiles();
        return chats.asMessage(known);
      }
      const attachments = files.map(({ _id, contentType, filename, metadata }) => ({
        file: _id,
        thumbnail: metadata?.thumbnail ?? undefined,
        contentType,
        filename,
      }));
      const message = chats.asMessage(
        messages.post(chat, user, { uuid, type, textContent, attachments, metadata: {} }),
      );
      presence.send(user.email, 'chat:message', message);
      return message;
    } catch (error) {
      await removeFiles();
      throw error;
    } finally {
      for (const { _id } of files) tables.uploads.remove(_id);
    }
  }

  route('POST /api/chats/:id/messages/attachment', { largestBody: Infinity }, (c) =>
    upload(c, c.req.param('id')),
  );

  route('GET /api/chats/:id/messages/:message', (c) => {
    const { chat } = admitted.member(c, c.req.param('id'));
    return chats.asMessage(messageIn(chat._id, c.req.param('message')));
  });

  route('DELETE /api/chats/:id/messages/:message', async (c) => {
    const { user, chat } = admitted.member(c, c.req.param('id'));
    const message = messageIn(chat._id, c.req.param('message'));
    const isInTime = Date.now() - Date.parse(message.dateTime) <= DELETION_TIME * MINUTE;
    if (message.from !== user._id || message.type === 'event' || !isInTime) throw forbidden();
    await messages.remove([message]);
    for (const { email } of chats.readersOf(chat._id)) {
      presence.send(email, 'chat:message:deleted', { _id: message._id, chat: { _id: chat._id } });
    }
  });

  route('GET /api/chats/:id/messages/:message/attachment/:file', (c) => {
    const { id, message, file } = c.req.param();
    admitted.member(c, id, signedInReader(c, platform));
    const record = filesOf(messageIn(id, message)).includes(file) && fileStore.get(file);
    if (!record) throw notFound();
    return serveFile(c, record, fileStore);
  });
};
