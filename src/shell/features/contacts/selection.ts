/*
 * Keeps who has been picked in select mode and turns the picks into a chat or a group call.
 * Entering the mode starts with nobody, toggling adds or removes people, and the group action then
 * goes by the type. Both ways end in cancelSelectMode, which puts the shared state back to empty.
 * The call takes a while to make, so it has an AbortController that cancelling or leaving the page
 * triggers.
 */
import type { ContactRecord } from '../../../protocol/contacts.ts';
import { state } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';
import { createLobby } from '../lobby/lobby.ts';
import type { ContactActions } from './contactActions.ts';

type Needs = Pick<Shell, 'feature' | 'logger' | 'service' | 'toast'>;

/** What people are chosen for: a group chat, or a group call that begins at once. */
export type SelectType = 'chat' | 'lobby';

interface Selection {
  /** Null outside select mode. */
  type: SelectType | null;
  /**
   * In the order of picking; toggling replaces the array and never changes it in place.
   */
  participants: readonly ContactRecord[];
  lobbyStartRunning: boolean;
}

export function createSelection(
  { feature, logger, service, toast }: Needs,
  { chat, groupChat }: Pick<ContactActions, 'chat' | 'groupChat'>,
  type: SelectType | null,
) {
  // Spread into the state whenever the mode begins or ends, so no picks or running flag carry over
  // from one round to the next.
  const empty = { participants: [], lobbyStartRunning: false };
  const selection = state<Selection>({ type, ...empty });
  let starting: AbortController | undefined;

  const fail = (error: unknown) => {
    logger.error('Contact-List: Could not start the group call.', error);
    toast.show({ text: 'general.label.error', type: 'error' });
  };

  function cancelSelectMode() {
    // Read before the reset below sets it to null, or the chat would never be opened again.
    const { type } = selection.get();
    starting?.abort();
    selection.set({ type: null, ...empty });
    if (type === 'chat') feature.open('CHAT', {}, false);
  }

  function startChat(participants: readonly ContactRecord[]) {
    const [first, second] = participants;
    if (!first) return void toast.show({ text: 'general.label.error', type: 'error' });
    cancelSelectMode();
    // One person gets a direct chat; with two or more, everybody goes into a new group. The list
    // came in as an argument, so the reset one line earlier doesn't empty it.
    void (second ? groupChat({ type: 'group', name: '', description: '', participants }) : chat(first));
  }

  async function startLobby(participants: readonly ContactRecord[]) {
    const lobby = service(createLobby);
    const { signal } = (starting = new AbortController());
    // Set before the first await, so groupActionDisabled already answers true while the call is
    // being made.
    selection.set({ ...selection.get(), lobbyStartRunning: true });
    try {
      const call = await lobby.create(participants, signal);
      await lobby.join(call);
      cancelSelectMode();
    } catch (error) {
      // Whoever cancelled or left gets no error message for a call they no longer want.
      if (signal.aborted) return;
      fail(error);
      selection.set({ ...selection.get(), lobbyStartRunning: false });
    }
  }

  return {
    state: selection,
    startSelectMode: (type: SelectType) => selection.set({ type, ...empty }),
    cancelSelectMode,
    /** A call that is still being made doesn't begin for somebody who has gone on to another page. */
    stop: () => starting?.abort(),
    toggleGroup(contact: ContactRecord) {
      const { participants } = selection.get();
      const others = participants.filter(({ _id }) => _id !== contact._id);
      // A shorter list means the contact was in it. With A and B chosen, toggling B leaves one of
      // two, so B goes; toggling C leaves both, so C is appended.
      const isChosen = others.length < participants.length;
      selection.set({ ...selection.get(), participants: isChosen ? others : [...participants, contact] });
    },
    groupActionDisabled() {
      const { type, participants, lobbyStartRunning } = selection.get();
      // A chat needs at least one person, while a group call may begin with nobody chosen.
      return lobbyStartRunning || (type === 'chat' && participants.length === 0);
    },
    groupAction() {
      const { type, participants } = selection.get();
      if (type === 'chat') startChat(participants);
      else void startLobby(participants);
    },
  };
}
