import type { CadScene } from '../../../protocol/cadModels.ts';
import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { FileRecord } from '../../../protocol/files.ts';
import { isGone } from '../../../shared/requests/RequestError.ts';
import { state } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';
import { newestFirst, type CallEntry, type Team } from './callEntry.ts';
import { createCallHistory } from './callHistory.ts';
import {
  filterOf,
  getFilterString,
  isSameFilter,
  NO_FILTERS,
  type CallFilter,
  type Filters,
} from './list/filter.ts';

/** From this width on the list stands beside the record. */
export const WIDE = 1280;
const TYPING_PAUSE = 1000;

export type Loaded<Entry> = Entry[] | 'loading' | 'failed';

export interface HistoryState {
  /** The newest first. */
  calls: CallEntry[];
  listStatus: 'loading' | 'loaded' | 'failed';
  filters: Filters;
  /** The filter of the latest search. */
  filterObject?: CallFilter;
  filterActive: boolean;
  /** The calls that were ticked for a PDF, while people tick. */
  selectedCalls?: string[];
  /** Where the list has no room of its own. */
  isListOpen: boolean;
  teams: Team[];
  contacts: ContactRecord[];
  /** The highlighted row. Until its record has come, `selectedCall` is the one before. */
  selectedID?: string;
  selectedCall?: CallEntry;
  /** The colleague who held the record's lock when it was selected. */
  editor: string | null;
  photos: Loaded<FileRecord>;
  videos: Loaded<FileRecord>;
  scenes: Loaded<CadScene>;
  /** The working copy, while the form is open. */
  editedEntry?: CallEntry;
}

const NO_MEDIA = { photos: 'loading', videos: 'loading', scenes: 'loading' } as const;
/** What is there stays until the news come, and with it the place in it. */
const anew = <Entry>(media: Loaded<Entry>) => (Array.isArray(media) ? media : 'loading');
const orFailed = <Entry>(media: Loaded<Entry>) => (Array.isArray(media) ? media : 'failed');
const LIST = 'CALL_HISTORY';
const NO_SELECTION = { selectedID: undefined, selectedCall: undefined };

export type HistoryScreen = ReturnType<typeof createHistoryScreen>;

/** What the list and the detail view of one open history show. */
export function createHistoryScreen({
  bookmarks,
  broadcasts,
  feature,
  ofSignIn,
  toast,
}: Pick<Shell, 'bookmarks' | 'broadcasts' | 'feature' | 'ofSignIn' | 'toast'>) {
  const callHistory = ofSignIn().own(createCallHistory);
  const { get, set, watch } = state<HistoryState>({
    calls: [],
    listStatus: 'loading',
    filters: NO_FILTERS,
    filterActive: false,
    isListOpen: false,
    teams: [],
    contacts: [],
    editor: null,
    ...NO_MEDIA,
    ...bookmarks.find(LIST)?.view,
  });
  const change = (changes: Partial<HistoryState>) => set({ ...get(), ...changes });
  const isWide = () => innerWidth >= WIDE;
  let delayedSearch: ReturnType<typeof setTimeout> | undefined;

  function refreshCallExtras() {
    const { selectedCall, photos, videos, scenes } = get();
    const callID = selectedCall?.callID;
    if (!callID) return;
    change({ photos: anew(photos), videos: anew(videos), scenes: anew(scenes) });
    callHistory.getVideosForCall(callID);
    callHistory.getPhotosForCall(callID);
    if (feature.getFeature('CAD_MANAGER').isAccessable()) callHistory.getScenesForCall(callID);
  }

  function selectCall(callID: string) {
    const { selectedID, editor } = get();
    change({ selectedID: callID, editor: callID === selectedID ? editor : null });
    callHistory
      .getEditData(callID)
      // The buttons then show as for a free lock, and look again when they are pressed.
      .catch(() => undefined)
      .then((lock) => get().selectedID === callID && change({ editor: lock?.editor ?? null }));
    callHistory.getCall(callID);
  }

  function searchForCalls() {
    const filterObject = filterOf(get().filters);
    change({ filterObject, listStatus: 'loading' });
    callHistory.getCalls(filterObject);
  }

  /** Whether the list was searched by other filters: while a record is edited, they wait. */
  const isListStale = ({ filters, filterObject } = get()) =>
    getFilterString(filterOf(filters)) !== getFilterString(filterObject ?? filterOf(NO_FILTERS));

  function load() {
    const { filters, selectedID } = get();
    callHistory.getTeams();
    callHistory.getContacts();
    if (selectedID) selectCall(selectedID);
    if (!isSameFilter(filters, NO_FILTERS)) return searchForCalls();
    change({ listStatus: 'loading' });
    callHistory.getCalls();
  }

  function note() {
    const { calls, filters, filterActive, selectedID } = get();
    // Whoever has chosen none finds the newest call again.
    const isChosen = selectedID !== calls[0]?.callID;
    bookmarks.keep(LIST, { view: { filters, filterActive, ...(isChosen && { selectedID }) } });
  }

  /** After a record is gone, the next one is shown: who clears up goes on from there, with the same filters. */
  function dropRecord(gone: string) {
    const { calls, selectedID, selectedCall } = get();
    if (selectedID === gone) {
      // One that was marked as solved may have left the list before.
      const isOlder = ({ startDate }: CallEntry) => Number(startDate) < Number(selectedCall?.startDate);
      const place = calls.findIndex((call) => call.callID === gone || isOlder(call));
      const others = calls.filter(({ callID }) => callID !== gone);
      const next = others[place] ?? others.at(-1);
      change(NO_SELECTION);
      if (next) selectCall(next.callID);
    }
    searchForCalls();
  }

  function setFilters(changes: Partial<Omit<Filters, 'searchText'>>) {
    const before = get().filters;
    change({ filters: { ...before, ...changes } });
    if (get().editedEntry || isSameFilter(before, get().filters)) return;
    change(NO_SELECTION);
    searchForCalls();
  }

  function setSearchText(searchText: string) {
    change({ filters: { ...get().filters, searchText } });
    if (get().editedEntry) return;
    clearTimeout(delayedSearch);
    const { selectedID } = get();
    delayedSearch = setTimeout(() => {
      if (get().editedEntry) return;
      // Whoever has picked a call meanwhile has found theirs.
      if (isWide() && get().selectedID === selectedID) change(NO_SELECTION);
      searchForCalls();
    }, TYPING_PAUSE);
  }

  function takeList(answer: CallEntry[]) {
    change({ calls: newestFirst(answer), listStatus: 'loaded' });
    const { selectedID, selectedCall, editedEntry } = get();
    const newest = answer.at(-1);
    // Asked for again, a record that is still on its way would begin anew.
    if (!newest || editedEntry || selectedID !== selectedCall?.callID) return;
    if (isWide() || !selectedID) selectCall(selectedID ?? newest.callID);
  }

  function takeRecord(selectedCall: CallEntry) {
    if (selectedCall.callID !== get().selectedID) return;
    const isShown = selectedCall.callID === get().selectedCall?.callID;
    change({ selectedCall, ...(!isShown && NO_MEDIA) });
    refreshCallExtras();
  }

  function loseRecord(error: unknown) {
    const { calls, selectedCall, selectedID } = get();
    const text = isGone(error) ? 'general.label.deletedMeanwhile' : 'dialog.callhistory.error.call';
    toast.show({ text, type: 'error' });
    if (isGone(error)) change({ calls: calls.filter(({ callID }) => callID !== selectedID) });
    if (selectedID !== selectedCall?.callID) change({ selectedID: selectedCall?.callID, editor: null });
  }

  /** Loads the history, and follows the server's answers until `signal` ends. */
  function start(signal: AbortSignal) {
    const on: typeof broadcasts.on = (name, listener) => broadcasts.on(name, listener, { signal });
    const sayFailure = () => toast.show({ text: 'dialog.callhistory.error.filters', type: 'error' });
    on('callHistory:gotCallEntries', takeList);
    on('callHistory:gotCallEntriesError', () => change({ listStatus: 'failed' }));
    on('callHistory:gotCallEntry', takeRecord);
    on('callHistory:gotCallEntryError', loseRecord);
    on('callHistory:gotTeamEntries', (teams) => change({ teams }));
    on('callHistory:gotTeamEntriesError', sayFailure);
    on('callHistory:gotContactEntries', (contacts) => change({ contacts }));
    on('callHistory:gotContactEntriesError', sayFailure);
    on('callHistory:gotPhotoEntries', (photos) => change({ photos }));
    on('callHistory:gotPhotoEntriesError', () => change({ photos: orFailed(get().photos) }));
    on('callHistory:gotVideoEntries', (videos) => change({ videos }));
    on('callHistory:gotVideoEntriesError', () => change({ videos: orFailed(get().videos) }));
    on('callHistory:gotSceneEntries', (scenes) => change({ scenes }));
    on('callHistory:gotSceneEntriesError', () => change({ scenes: orFailed(get().scenes) }));
    signal.addEventListener('abort', () => {
      clearTimeout(delayedSearch);
      callHistory.dropQuestions();
    });
    signal.addEventListener('abort', watch(note));
    load();
  }

  return {
    get,
    watch,
    change,
    start,
    dropRecord,
    refreshList: searchForCalls,
    refreshCallExtras,
    loadCall: callHistory.getCall,
    selectCall,
    closeForm() {
      change({ editedEntry: undefined });
      if (isListStale()) searchForCalls();
    },
    setFilters,
    setSearchText,
    retry: load,
    tagClicked(tag: string) {
      const { searchText } = get().filters;
      change({ isListOpen: !isWide() });
      setSearchText(searchText ? `${searchText} ${tag}` : tag);
    },
  };
}
