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
  /** A tag that is typed, but not confirmed. */
  tag: string;
  /** The notes were sent, and the call doesn't show them yet. */
  isSaving?: boolean;
  /** The call has not taken the notes. */
  isRefused?: boolean;
  /** The notes that were sent last. */
  sent?: WrittenNotes;
  /** The notes that others saved meanwhile. This client's save may have replaced them. */
  overtaken?: WrittenNotes;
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

/** Each call has its own kept notes: those of an earlier call may still wait to be offered for its record. */
const nameOf = (callID = '') => `${UNSAVED_NOTES} ${callID}`;

/** In ms. The call shows what it has taken much sooner. */
const LONGEST_SAVE = 10_000;

/** A server may take only the beginning of a long text. */
function isCut({ sent, before }: Draft, saved: WrittenNotes): boolean {
  if (!sent || areSameNotes(sent, saved) || areSameNotes(before, saved)) return false;
  return (['title', 'description'] as const).every(
    (field) => sent[field] === saved[field] || (saved[field] !== '' && sent[field].startsWith(saved[field])),
  );
}

/**
 * Keeps what this member writes into the call's notes, also while the drawer is closed, until the call has taken it.
 */
export function createCallNotes({
  keptWork,
  service,
  widgetsStore: { getState, subscribe },
}: Pick<Widgets, 'keptWork' | 'service' | 'widgetsStore'>) {
  const { received, sendConferenceAction } = service(createConference);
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

  function refuse(sent?: WrittenNotes): void {
    const written = draft.get();
    if (written?.isSaving && written.sent === sent) set({ ...written, isSaving: false, isRefused: true });
  }
  received.on('error', ({ params }) => {
    if (params.action === 'conference_notes_save') refuse(draft.get()?.sent);
  });

  /** Replaces what others have saved by now, which the form has shown. */
  function send(written: Draft, notes: WrittenNotes): void {
    const before = savedNotes(call());
    set({ callID: written.callID, notes, before, tag: '', isSaving: true, sent: notes });
    setTimeout(refuse, LONGEST_SAVE, notes);
    sendConferenceAction({ name: 'conference_notes_save', params: { ...notes, before }, destination: 'me' });
  }

  const isOwnSave = ({ sent }: Draft, saved: WrittenNotes) => sent !== undefined && areSameNotes(sent, saved);

  /** The texts that others have saved in fields that this member has changed, too. */
  function newerThan(written: Draft, saved: WrittenNotes): Partial<WrittenNotes> {
    if (written.isSaving) return {};
    const theirs = (isOwnSave(written, saved) && written.overtaken) || saved;
    return Object.fromEntries(clashesOf(written, theirs).map((field) => [field, theirs[field]]));
  }

  function follow(): void {
    const written = draft.get();
    if (!written || written.callID !== call().callID) return;
    const saved = savedNotes(call());
    const next = onTopOf(written, saved);
    if (written.isSaving) {
      if (isCut(written, saved)) set({ ...written, before: saved, isSaving: false, isRefused: true });
      // This client's save came after a faster one of another member, and undid what that had changed in other fields.
      else if (isOwnSave(written, saved) && !areSameNotes(written.notes, saved)) send(written, written.notes);
      else if (areSameNotes(next.notes, saved)) set(undefined);
      else if (clashesOf(written, saved).length > 0) set({ ...written, isSaving: false, overtaken: saved });
      else if (!areSameNotes(next.notes, written.notes)) set({ ...written, ...next });
      return;
    }
    if (written.overtaken && isOwnSave(written, saved)) return;
    if (written.isRefused && areSameNotes(written.notes, saved)) set(undefined);
    else if (isOwnSave(written, saved)) set({ ...written, before: saved, sent: undefined });
    else if (!areSameNotes(next.before, written.before)) set({ ...written, ...next });
  }
  subscribe(follow);

  function begin(): void {
    const saved = savedNotes(call());
    set({ callID: call().callID, notes: saved, before: saved, tag: '' });
    tell('conference_notes_edit');
  }

  function giveUp(): void {
    set(undefined);
    tell('conference_notes_cancel');
  }

  return {
    draft,
    isChanged,
    newerThan,
    begin,

    /** Call this when the drawer opens. It brings back the notes that were begun. */
    open(): void {
      const { callID } = call();
      if (draft.get()?.callID !== callID) {
        const { notes, before } = keptWork.find<UnsavedNotes>(nameOf(callID)) ?? {};
        draft.set(undefined);
        if (notes && before) set({ callID, tag: '', ...onTopOf({ notes, before }, savedNotes(call())) });
      }
      const begun = draft.get();
      if (begun && !begun.isSaving) tell('conference_notes_edit');
    },

    /** Call this when the drawer closes. Otherwise the others would go on reading that this member edits. */
    leave(): void {
      const written = draft.get();
      // After a hang-up the server has told the others.
      if (!written || written.isSaving || !conferenceSlice.of(getState()).currentParticipant.id) return;
      tell('conference_notes_cancel');
      if (!isChanged(written)) set(undefined);
      else set({ ...written, notes: withTag(written.notes, written.tag), tag: '' });
    },

    write({ notes, tag }: Partial<Pick<Draft, 'notes' | 'tag'>>): void {
      const written = draft.get();
      // The field of the tags also reports texts that were set from outside.
      if (!written || (!notes && tag === written.tag)) return;
      set({
        ...written,
        notes: notes ?? written.notes,
        tag: tag ?? written.tag,
        isSaving: false,
        isRefused: false,
      });
    },

    giveUp,

    save(): void {
      const written = draft.get();
      if (!written) return;
      const notes = withTag(written.notes, written.tag);
      if (areSameNotes(notes, savedNotes(call()))) giveUp();
      else send(written, notes);
    },
  };
}
