import type { CadScene } from '../../../protocol/cadModels.ts';
import type { CallEditRequest, StoredCallEntry } from '../../../protocol/callRecords.ts';
import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { FileRecord } from '../../../protocol/files.ts';
import { deliver } from '../../../shared/requests/deliver.ts';
import { statusOf } from '../../../shared/requests/RequestError.ts';
import { deleteSurely } from '../../../shared/requests/surely.ts';
import { isSame } from '../../../shared/rules/versions.ts';
import type { SignInShell } from '../../core/shell.ts';
import {
  calculateDuration,
  listOf,
  readCallEntry,
  writeCallEntry,
  type CallEntry,
  type Team,
} from './callEntry.ts';
import { queryOf, type CallFilter } from './list/filter.ts';

interface Answers {
  'callHistory:gotCallEntries': CallEntry[];
  'callHistory:gotCallEntry': CallEntry;
  'callHistory:gotPhotoEntries': FileRecord[];
  'callHistory:gotVideoEntries': FileRecord[];
  'callHistory:gotSceneEntries': CadScene[];
  'callHistory:gotContactEntries': ContactRecord[];
  'callHistory:gotTeamEntries': Team[];
}

type Failures = Record<`${keyof Answers}Error`, unknown>;

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages extends Answers, Failures {}
}

const WANTED: Record<keyof Answers, string> = {
  'callHistory:gotCallEntries': 'calls',
  'callHistory:gotCallEntry': 'call',
  'callHistory:gotPhotoEntries': 'call photos',
  'callHistory:gotVideoEntries': 'call videos',
  'callHistory:gotSceneEntries': 'call models/scenes',
  'callHistory:gotContactEntries': 'contacts',
  'callHistory:gotTeamEntries': 'teams',
};

/** How often a save is tried while others change the same record. */
const MOST_TRIES = 5;

/** Whether a record has taken them. Servers may store an empty text as none. */
export const hasEdits = (call: CallEntry, edits: Partial<CallEntry>): boolean =>
  Object.entries(edits).every(([field, value]) =>
    isSame(call[field as keyof CallEntry] || undefined, value || undefined),
  );

const entriesOf = async <Entry>(answer: Promise<Entry[]>) => listOf(await answer) ?? [];

/** The history's door to the server. What is asked for comes as a broadcast; what changes something, as a promise. */
export function createCallHistory({
  broadcasts,
  http,
  life,
  line,
  logger,
  texts,
  toast,
}: Pick<SignInShell, 'broadcasts' | 'http' | 'life' | 'line' | 'logger' | 'texts' | 'toast'>) {
  const asking = new Map<keyof Answers, AbortController>();
  const read = (stored: StoredCallEntry) => readCallEntry(stored, texts.t);

  /** Sends a question to the server. Only the latest of each kind is answered. */
  function ask<Name extends keyof Answers>(
    name: Name,
    request: (signal: AbortSignal) => Promise<Answers[Name]>,
  ) {
    const life = new AbortController();
    asking.get(name)?.abort();
    asking.set(name, life);
    request(life.signal).then(
      (answer) => life.signal.aborted || broadcasts.send<keyof Answers>(name, answer),
      (error: unknown) => {
        if (life.signal.aborted) return;
        logger.error(`Call-History: Could not fetch ${WANTED[name]}.`, error);
        broadcasts.send<keyof Failures>(`${name}Error`, error);
      },
    );
  }

  const failAs = (text: string) => (error: unknown) => {
    logger.error(`Call-History: ${text}`, error);
    throw error;
  };

  async function readCall(callID: string, signal?: AbortSignal): Promise<CallEntry> {
    const stored = await http.call('GET /api/callControl/:callID', { callID, signal });
    if (stored?.callID !== callID) throw new Error('The answer is not the record of this call.');
    return read(stored);
  }

  const list = (filter: CallFilter | undefined, signal: AbortSignal) =>
    filter
      ? http.call('GET /api/callControl/filteredCalls', { query: queryOf(filter), signal })
      : http.call('GET /api/callControl', { signal });

  async function writeOver(
    stored: CallEntry,
    change: (stored: CallEntry) => Partial<CallEntry>,
    signal: AbortSignal,
  ) {
    const { callID } = stored;
    const edits = change(stored);
    const entry = { ...stored, ...edits };
    entry.duration = calculateDuration(entry, texts.t);
    const body = writeCallEntry(entry);
    // It may go out again: the server refuses what was written on an older record.
    await deliver(() => http.call('POST /api/callControl/:callID', { callID, body }), {
      line,
      signal,
      find: async (end) => hasEdits(await readCall(callID, end), edits),
    });
    return entry;
  }

  return {
    getCalls: (filter?: CallFilter) =>
      ask('callHistory:gotCallEntries', async (signal) => (await entriesOf(list(filter, signal))).map(read)),
    getCall: (callID: string) => ask('callHistory:gotCallEntry', (signal) => readCall(callID, signal)),
    getPhotosForCall: (callID: string) =>
      ask('callHistory:gotPhotoEntries', (signal) =>
        entriesOf(http.call('GET /api/files/callphotos/:callID', { callID, signal })),
      ),
    getVideosForCall: (callID: string) =>
      ask('callHistory:gotVideoEntries', (signal) =>
        entriesOf(http.call('GET /api/files/callvideos/:callID', { callID, signal })),
      ),
    getScenesForCall: (callID: string) =>
      ask('callHistory:gotSceneEntries', (signal) =>
        entriesOf(http.call('GET /api/cadModels/callmodels/:callID', { callID, signal })),
      ),
    getContacts: () =>
      ask('callHistory:gotContactEntries', (signal) =>
        entriesOf(http.call('GET /api/users/me/contacts/', { signal })),
      ),
    getTeams: () =>
      ask('callHistory:gotTeamEntries', (signal) =>
        entriesOf(http.call('GET /api/callControl/team', { signal })),
      ),
    /** Nobody waits for the answers any more. */
    dropQuestions() {
      for (const life of asking.values()) life.abort();
    },

    readCall: (callID: string) => readCall(callID).catch(failAs('Could not fetch call.')),
    /** Writes over the record, as it is stored by now, what `change` makes of it; returns what it is then. */
    async updateCall(
      callID: string,
      change: (stored: CallEntry) => Partial<CallEntry>,
      signal = life,
    ): Promise<CallEntry> {
      for (let tries = 1; ; tries++) {
        try {
          const stored = await deliver(() => readCall(callID), { line, signal });
          const entry = await writeOver(stored, change, signal);
          toast.show({ text: 'dialog.callhistory.text.successfullyUpdated', type: 'success' });
          return entry;
        } catch (error) {
          // Somebody else was faster: theirs is read first, so that nothing of it is lost.
          const isOvertaken = statusOf(error) === 409;
          if (!isOvertaken || tries === MOST_TRIES) failAs('Could not update call.')(error);
        }
      }
    },
    async deleteCall(callID: string) {
      const remove = () => http.call('DELETE /api/callControl/deleteCall/:callID', { callID });
      await deleteSurely(remove).catch(failAs('Could not delete call.'));
      toast.show({ text: 'dialog.callhistory.text.successfullyDeleted', type: 'success' });
    },
    getEditData: (callID: string) =>
      http
        .call('GET /api/callControl/:callID/edit', { callID })
        .catch(failAs('Could not look up the edit lock.')),
    setEditData: (body: CallEditRequest, callID: string) =>
      http
        .call('POST /api/callControl/:callID/edit', { callID, body, keepalive: true })
        .catch(failAs('Could not change the edit lock.')),
  };
}
