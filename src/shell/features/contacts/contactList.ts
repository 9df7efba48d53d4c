import type { ContactGrouping, ContactGroups } from '../../../protocol/contacts.ts';
import type { Skill } from '../../../protocol/skills.ts';
import { state } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';
import { maxDisplayItems, withoutMembers } from './rules.ts';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    'contactlist:scroll': { direction: 'up' | 'down' };
  }
}

type Needs = Pick<
  Shell,
  'auth' | 'broadcasts' | 'callControl' | 'feature' | 'http' | 'line' | 'logger' | 'platform' | 'toast'
>;

export interface ContactChoice {
  groupBy: ContactGrouping;
  query: string;
}

interface ContactListState extends ContactChoice {
  /** Glasses have nothing to search with. */
  canSearch: boolean;
  /** How many contacts the person has. */
  count: number;
  /** Null while there is nothing to show yet. */
  contacts: ContactGroups | null;
  skills: readonly Skill[];
  /** The person waits for an answer; news that come by themselves don't count. */
  isLoading: boolean;
  hasFailed: boolean;
}

const TYPING_TIME = 1000;

/** Somebody came or went, or is away from now on. */
const news = [
  'connection:userConnected',
  'connection:userDisconnected',
  'callControl:userJoined',
  'availabilty:updated',
] as const;

/** More contacts than a list should hold show only when somebody searches. */
export const hasTooMany = ({
  canSearch,
  count,
  query,
}: Pick<ContactListState, 'canSearch' | 'count' | 'query'>): boolean =>
  canSearch && count > maxDisplayItems && query === '';

/**
 * The contacts of the signed-in user, kept up to date while `start` is in force. They begin with what was chosen in them
 * when they were left.
 */
export function createContactList(needs: Needs, left?: ContactChoice) {
  const { auth, broadcasts, callControl, feature, http, line, logger, platform, toast } = needs;
  const list = state<ContactListState>({
    groupBy: 'alphabetical',
    query: '',
    ...left,
    canSearch: !platform.vuzix,
    count: 0,
    contacts: null,
    skills: [],
    isLoading: true,
    hasFailed: false,
  });
  let question: AbortController | null = null;
  let hasNews = false;
  let typing: ReturnType<typeof setTimeout> | undefined;

  const update = (changes: Partial<ContactListState>) => list.set({ ...list.get(), ...changes });

  async function getSkills(signal: AbortSignal): Promise<readonly Skill[]> {
    const { skills } = list.get();
    if (skills.length > 0 || !feature.getFeature('SKILLS').isAccessable()) return skills;
    try {
      return await http.call('GET /api/customField/', { signal });
    } catch (error) {
      if (!signal.aborted) logger.error('Contact-List: Showing contacts without their skills.', error);
      return skills;
    }
  }

  async function getContacts(signal: AbortSignal): Promise<Partial<ContactListState>> {
    const { groupBy } = list.get();
    const [groups, skills] = await Promise.all([
      http.call('GET /api/users/me/contacts?groupBy=:groupBy', { groupBy, signal }),
      getSkills(signal),
    ]);
    return { contacts: withoutMembers(groups, callControl.getCallMembers()), skills };
  }

  /** The latest question wins. What is shown stays until the answer has come. */
  async function ask() {
    question?.abort();
    const { signal } = (question = new AbortController());
    hasNews = false;
    try {
      const { count } = await http.call('GET /api/users/me/contacts/metadata', { signal });
      const isHidden = hasTooMany({ ...list.get(), count });
      const answer = isHidden ? { contacts: null } : await getContacts(signal);
      if (!signal.aborted) update({ ...answer, count, isLoading: false, hasFailed: false });
    } catch (error) {
      if (signal.aborted) return;
      logger.error('Contact-List: Could not load.', error);
      toast.show({ text: 'general.label.error', type: 'error' });
      update({ isLoading: false, hasFailed: true });
    }
    if (signal.aborted) return;
    question = null;
    if (hasNews) void ask();
  }

  function load() {
    update({ isLoading: true });
    return ask();
  }

  /** An answer that is on its way may not know the news, and asking anew for each would never end. */
  function refresh() {
    if (question) hasNews = true;
    else void ask();
  }

  function loadAfterTyping() {
    typing ??= setTimeout(() => {
      typing = undefined;
      if (!question && !list.get().contacts) void load();
    }, TYPING_TIME);
  }

  return {
    state: list,
    /** Returns the way to end it. */
    start() {
      const subscriptions = news.map((event) => broadcasts.on(event, refresh));
      subscriptions.push(line.onBack(refresh));
      // The person's teams decide who their contacts are.
      subscriptions.push(auth.user.watch(() => auth.isLoggedIn() && refresh()));
      void load();
      return () => {
        for (const forget of subscriptions) forget();
        clearTimeout(typing);
        typing = undefined;
        question?.abort();
        question = null;
      };
    },
    load,
    search(query: string) {
      update({ query });
      if (query && !list.get().contacts) loadAfterTyping();
    },
    changeGrouping(groupBy: ContactGrouping) {
      if (groupBy === list.get().groupBy) return;
      update({ groupBy });
      // The next search loads them.
      if (hasTooMany(list.get())) update({ contacts: null });
      else void load();
    },
  };
}
