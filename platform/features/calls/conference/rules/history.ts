/*
 * Keeps the call's history: chat messages and the comings and goings of members, each with its own
 * limit. New entries are put at the end through one helper, and hiding only sets a flag, so the
 * list never gets shorter here. The chat rule first looks for a repeated message, then checks its
 * length, and last whether there is room.
 */
import {
  LONGEST_CHAT_MESSAGE,
  type ConferenceState,
  type HistoryEntry,
} from '../../../../../src/protocol/conference.ts';
import type { Party } from '../../../../../src/protocol/connection.ts';
import { textOf } from '../../../../core/fieldsOf.ts';
import { LONGEST_NAME, oneself, oneselfWith, own, refuse, type Act, type Rule, type Rules } from './rule.ts';

/** A member's read mark is a count, so no entry is ever dropped: a full history takes no more. */
export const MOST_MESSAGES = 5000;
export const MOST_COMINGS_AND_GOINGS = 500;
/** In characters, for all messages together: everybody who joins is sent the whole history. */
const MOST_CHAT_TEXT = 2_000_000;

const isChat = ({ action }: HistoryEntry) => action.name === 'chat';

function withEntry(
  state: ConferenceState,
  { id, name }: Party,
  { timestamp, entryID }: Act,
  action: Omit<HistoryEntry['action'], 'timestamp'>,
): ConferenceState {
  // The length of the history makes the id unique within one act. If two members are removed at
  // once while the history holds 7 entries, theirs end in -7 and -8.
  const entry = {
    id: `${entryID}-${state.history.length}`,
    user: { id, name },
    action: { ...action, timestamp },
    isHidden: false,
  };
  return { ...state, history: [...state.history, entry] };
}

/** Notes that a member came or went. */
export function remember(state: ConferenceState, member: Party, act: Act, name: 'join' | 'hang_up') {
  // Chat messages don't count here, so a busy chat can't keep comings and goings out. Past the
  // limit the member still comes or goes, only without an entry.
  const isFull = state.history.filter((entry) => !isChat(entry)).length >= MOST_COMINGS_AND_GOINGS;
  return isFull ? state : withEntry(state, member, act, { name, params: {} });
}

const hiding =
  (isHidden: boolean): Rule['does'] =>
  (state, { sender, params }) => {
    // Only the author's own entry is found. Without a match the index is -1, which gives no entry,
    // and the state stays as it is.
    const index = state.history.findIndex((entry) => entry.id === params.id && entry.user.id === sender.id);
    const entry = state.history[index];
    return entry && isChat(entry)
      ? { ...state, history: state.history.with(index, { ...entry, isHidden }) }
      : state;
  };

export const historyRules: Rules = {
  chat: {
    may: oneself,
    does(state, act) {
      const message = textOf(act.params.message);
      const messages = state.history.filter(isChat);
      // A client that isn't sure whether a message has arrived sends it again.
      const id = textOf(act.params.id, LONGEST_NAME);
      const isKnown = ({ user, action }: HistoryEntry) =>
        user.id === act.sender.id && action.params.id === id;
      // This comes before the check for room: a message that did arrive must not be refused when
      // it is sent again after the history has filled up.
      if (id && messages.some(isKnown)) return state;
      // The sum begins with the new message. With 1,999,990 characters stored, one of 10 still
      // fits and one of 11 is refused. Hidden messages count too.
      const text = messages.reduce(
        (sum, { action }) => sum + textOf(action.params.message).length,
        message.length,
      );
      const isFull = messages.length >= MOST_MESSAGES || text > MOST_CHAT_TEXT;
      if (!message || message.length > LONGEST_CHAT_MESSAGE) return state;
      if (isFull) return refuse(state, act.sender, 'chat', id);
      return withEntry(state, act.sender, act, {
        name: 'chat',
        params: id ? { message, id } : { message },
      });
    },
  },
  hide_history_entry: { may: oneselfWith('hide_history_entry'), does: hiding(true) },
  show_history_entry: { may: oneselfWith('show_history_entry'), does: hiding(false) },
  update_persistences: {
    may: oneself,
    does: own((member, { lastSeenChatMessage: count }) =>
      typeof count === 'number' && Number.isSafeInteger(count) && count >= 0
        ? { ...member, persistences: { lastSeenChatMessage: count } }
        : member,
    ),
  },
};
