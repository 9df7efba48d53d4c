/*
 * Serves the history of calls: lists, single records with their chat, edits, deletion and the lock
 * that an editor holds. Requests for one call go through `callRecords`, which treats a record that
 * the user may not see as missing. Two checks guard the notes: `lastEditDate` detects a form
 * filled in from an older state, and the lock detects another editor. The listing by users and the
 * usage figures read the records of all calls, and are for administrators.
 */
import type { Context } from 'hono';

import type { CallQuery, StoredCallEntry } from '../../../src/protocol/callRecords.ts';
import type { ApiFamily } from '../../core/api.ts';
import type { StoredUser } from '../../core/records.ts';
import { administrator, conflict, forbidden, invalidBody, signedIn } from '../../core/request.ts';
import { steadyNow } from '../../core/time.ts';
import { createConferences } from '../calls/conference/conferences.ts';
import { createMissedCalls } from '../calls/missedCalls.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createCallRecords } from './callRecords.ts';
import { edited, editorOf, editTimeOf, FORM } from './editing.ts';
import { emptyTimeOf } from './emptyTime.ts';
import { mayAddNotes } from './lateNotes.ts';
import type { CallRecord } from './table.ts';
import { usageOf } from './usage.ts';

const LISTING = { work: 20 };

/**
 * A time that is not set stays undefined, so a call without an end has no `endDate` in the JSON; a
 * time of 0 would still be written.
 */
const written = (time?: number) => (time === undefined ? undefined : new Date(time).toISOString());

/**
 * Copies field by field, so that what the record holds beyond this, such as the account ids and
 * visits of its members, stays on the server. An empty time of 0 becomes undefined and is left out
 * as well.
 */
const entryOf = (record: CallRecord, hasAttachments: boolean): StoredCallEntry => ({
  _id: record._id,
  callID: record._id,
  title: record.title,
  short_description: record.short_description,
  long_description: record.long_description,
  location: record.location,
  tags: record.tags,
  completed: record.completed,
  knowledgebase: record.knowledgebase,
  owner: { _id: record.owner._id, email: record.owner.email },
  team: record.team,
  participants: record.members.map(({ id, name }) => ({ id, name })),
  hasAttachments,
  startDate: written(record.startedAt),
  endDate: written(record.endedAt),
  emptyTime: emptyTimeOf(record) || undefined,
  lastEditor: record.lastEditor,
  lastEditDate: editTimeOf(record),
});

/**
 * Without an editor the user stands in for one, so the comparison finds no difference: a free
 * record is locked for nobody, and a held one for everybody but its holder.
 */
const isLockedFor = (record: CallRecord, { _id }: StoredUser) => (editorOf(record) ?? _id) !== _id;

export const callHistory: ApiFamily = (route, platform) => {
  const callRecords = platform.service(createCallRecords);
  const fileStore = platform.service(createFileStore);

  const missedCalls = platform.service(createMissedCalls);
  const conferences = platform.service(createConferences);

  const chatOf = (callID: string) =>
    callRecords.chatOf(callID).map(({ date, from, chatMessage }) => ({ date, from, chatMessage }));

  function list(c: Context, query: Partial<CallQuery>) {
    const found = callRecords.search(query, signedIn(c, platform));
    return found.map((record) => entryOf(record, fileStore.hasCall(record._id)));
  }

  // Visibility is checked before the role, so somebody who may not see the call gets the same 404
  // as for an id that does not exist.
  function editable(callID: string, user: StoredUser) {
    const record = callRecords.require(callID, user);
    if (user.role !== 'expert') throw forbidden();
    return record;
  }

  /**
   * Saves a record, and shows its notes in the call if that still runs. Its members would otherwise write over text
   * that they never saw.
   */
  function write(record: CallRecord) {
    callRecords.save(record);
    const conference = conferences.find(record._id);
    if (conference) conferences.showNotes(conference);
  }

  route('GET /api/callControl', LISTING, (c) => list(c, {}));
  route('GET /api/callControl/filteredCalls', LISTING, (c, { query }) => list(c, query));

  route('GET /api/callControl/users', LISTING, (c, sent) => {
    administrator(c, platform);
    // Built once ahead of the filter, so the accounts behind the addresses are looked up once and
    // not again for each record.
    const isMeant = callRecords.isAt(...sent.list('userList').map(String));
    return callRecords
      .all()
      .filter(({ members }) => members.some(isMeant))
      .map((record) => ({
        ...entryOf(record, fileStore.hasCall(record._id)),
        owner: record.owner.email,
        chatMessages: chatOf(record._id),
      }));
  });

  route('GET /api/usage/', LISTING, (c) => {
    administrator(c, platform);
    return { data: usageOf(callRecords.all(), missedCalls.all()) };
  });

  // Ids of teams that no longer exist fall out through the empty list.
  route('GET /api/callControl/team', (c) =>
    signedIn(c, platform)
      .teams.flatMap((id) => platform.records.teams.get(id) ?? [])
      .map(({ _id, name }) => ({ _id, name })),
  );

  route('GET /api/callControl/:callID', { work: 5 }, (c) => {
    const record = callRecords.require(c.req.param('callID'), signedIn(c, platform));
    return { ...entryOf(record, fileStore.hasCall(record._id)), chatMessages: chatOf(record._id) };
  });

  route(
    'POST /api/callControl/:callID',
    { who: signedIn, body: FORM, largestBody: 8 * 1024 * 1024 },
    (c, { user, body: form }) => {
      const record = callRecords.require(c.req.param('callID'), user);
      // A form without `lastEditDate` is compared with the record's own time and passes; one that
      // names another time than the record's ends in a conflict, before anything is written.
      if ((form.lastEditDate ?? editTimeOf(record)) !== editTimeOf(record)) throw conflict('Changed');
      const isLocked = isLockedFor(record, user);
      // An expert is not refused for a lock here; `edited` is told about it instead. For others
      // the same lock is a conflict.
      if (user.role === 'expert') return write(edited(record, form, user, isLocked));
      if (!mayAddNotes(record, user, conferences.find(record._id)?.state)) throw forbidden();
      if (isLocked) throw conflict('Locked');
      // Picks the three fields that people other than experts may change; whatever else the form
      // holds is dropped.
      const { title, long_description, tags } = form;
      write(edited(record, { title, long_description, tags }, user, false));
    },
  );

  route('DELETE /api/callControl/deleteCall/:callID', (c) => {
    const user = signedIn(c, platform);
    const record = editable(c.req.param('callID'), user);
    // Comes before the removal, as a call without an end may still be running.
    if (!record.endedAt) throw conflict('CallInUse');
    if (isLockedFor(record, user)) throw conflict('Locked');
    callRecords.remove(record._id);
    // The files outlive the call: they lose their link to it and keep the rest of their metadata,
    // the owner included.
    for (const file of fileStore.ofCall(record._id)) {
      fileStore.update({ ...file, metadata: { ...file.metadata, callID: undefined } });
    }
  });

  // Answers for an unseen call too, with `exists` false and no editor, where the other routes for
  // a single call end in a 404.
  route('GET /api/callControl/:callID/edit', (c) => {
    const record = callRecords.seenBy(c.req.param('callID'), signedIn(c, platform));
    const editor = platform.records.users.get((record && editorOf(record)) ?? '');
    return { exists: record !== undefined, editor: editor?.email ?? null };
  });

  route(
    'POST /api/callControl/:callID/edit',
    { who: signedIn, body: { isEditing: 'flag', isNewEditDate: 'flag' } },
    (c, { user, body: { isEditing, isNewEditDate } }) => {
      // A request must either say whether the user is editing or ask for a new edit date; one with
      // neither has nothing to do.
      if (typeof isEditing !== 'boolean' && !isNewEditDate) throw invalidBody();
      const record = editable(c.req.param('callID'), user);
      if (isEditing && isLockedFor(record, user)) throw conflict('Locked');
      // A lock that has lapsed is still its last holder's to refresh, until somebody else takes it.
      if (!isEditing && record.lock?.editor !== user._id) return;
      // Only an explicit false releases the lock. With `isNewEditDate` alone `isEditing` is no
      // boolean, and the holder's lock gets a new time; testing for a falsy value would drop it.
      const lock = isEditing === false ? undefined : { editor: user._id, refreshedAt: steadyNow() };
      callRecords.save({ ...record, lock });
    },
  );
};
