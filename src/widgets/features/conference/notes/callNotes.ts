import {
  UNSAVED_NOTES,
  type ConferenceState,
  type UnsavedNotes,
  type WrittenNotes,
} from '../../../../protocol/conference.ts';
import { areSameNotes, clashesOf, onTopOf } from '../../../../shared/rules/callNotes.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';

interface Draft extends UnsavedNotes {
  /** Typed, but not confirmed. */
  tag: string;
  /** Sent, while the call's notes don't show it. */
  isSaving?: boolean;
}

export const savedNotes = ({ information }: Pick<ConferenceState, 'information'>): WrittenNotes => ({
  title: information.title ?? '',
  description: information.description ?? '',
  tags: information.tags ?? [],
});

const withTag = (notes: WrittenNotes, typed: string): WrittenNotes => {
  const tag = typed.trim();
  return !tag || notes.tags.includes(tag) ? notes : { ...notes, tags: [...notes.tags, tag] };
};

/** Each call has its own: those of the one before may still wait to be offered for its record. */
const nameOf = (callID = '') => `${UNSAVED_NOTES} ${callID}`;

/** What this member writes into the call's notes. It outlives the drawer, and stays until the call holds it. */
export function createCallNotes({
  keptWork,
  service,
  widgetsStore: { getState, subscribe },
}: Pick<Widgets, 'keptWork' | 'service' | 'widgetsStore'>) {
  const { sendConferenceAction, states } = service(createConference);
  const draft = state<Draft | undefined>(undefined);
  const call = () => conferenceSlice.of(getState()).call;

  const tell = (name: 'conference_notes_edit' | 'conference_notes_cancel') =>
    sendConferenceAction({ name, params: {}, destination: 'me' });

  const isChanged = ({ notes, before, tag }: Draft) => !areSameNotes(withTag(notes, tag), before);

  function set(next?: Draft): void {
    const name = nameOf((next ?? draft.get())?.callID);
    draft.set(next);
    if (!next || !isChanged(next)) return keptWork.drop(name);
    const { callID, notes, before, tag } = next;
    keptWork.keep(name, { callID, notes: withTag(notes, tag), before } satisfies UnsavedNotes);
  }

  function send(notes: WrittenNotes): void {
    sendConferenceAction({ name: 'conference_notes_save', params: { ...notes }, destination: 'me' });
  }

  function follow(): void {
    const written = draft.get();
    if (!written || written.callID !== call().callID) return;
    const saved = savedNotes(call());
    if (written.isSaving) {
      if (areSameNotes(written.notes, saved)) set(undefined);
      else if (clashesOf(written, saved).length > 0) set({ ...written, isSaving: false });
      return;
    }
    const next = onTopOf(written, saved);
    if (!areSameNotes(next.before, written.before)) set({ ...written, ...next });
  }
  subscribe(follow);

  // Over a new line: a save that was lost is said again, unless somebody else was faster.
  states.on('complete', () => {
    const written = draft.get();
    if (!written?.isSaving || written.callID !== call().callID) return;
    const next = onTopOf(written, savedNotes(call()));
    set({ ...written, ...next });
    send(next.notes);
  });

  function begin(): void {
    const saved = savedNotes(call());
    set({ callID: call().callID, notes: saved, before: saved, tag: '' });
    tell('conference_notes_edit');
  }

  return {
    draft,
    isChanged,
    begin,

    /** The drawer opens: what was begun is there again. */
    open(): void {
      const { callID, notes, before } =
        draft.get() ?? keptWork.find<UnsavedNotes>(nameOf(call().callID)) ?? {};
      if (!notes || !before || callID !== call().callID) return draft.set(undefined);
      if (draft.get()?.isSaving) return;
      set({ callID, tag: '', ...onTopOf({ notes, before }, savedNotes(call())) });
      tell('conference_notes_edit');
    },

    /** The drawer closes. The others must not go on reading that this member edits. */
    leave(): void {
      const written = draft.get();
      // After a hang-up the server has seen to it.
      if (!written || written.isSaving || !conferenceSlice.of(getState()).currentParticipant.id) return;
      tell('conference_notes_cancel');
      if (!isChanged(written)) set(undefined);
      else set({ ...written, notes: withTag(written.notes, written.tag), tag: '' });
    },

    write({ notes, tag }: Partial<Pick<Draft, 'notes' | 'tag'>>): void {
      const written = draft.get();
      // The field of the tags also tells of texts that it got.
      if (!written || (!notes && tag === written.tag)) return;
      set({ ...written, notes: notes ?? written.notes, tag: tag ?? written.tag, isSaving: false });
    },

    giveUp(): void {
      set(undefined);
      tell('conference_notes_cancel');
    },

    save(): void {
      const written = draft.get();
      if (!written) return;
      const notes = withTag(written.notes, written.tag);
      // The form shows what others have saved meanwhile: this is meant to replace it.
      set({ ...written, notes, before: savedNotes(call()), tag: '', isSaving: true });
      send(notes);
    },
  };
}
