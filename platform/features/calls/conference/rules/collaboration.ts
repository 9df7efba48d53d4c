/*
 * Lets members raise or lower hands, point into a picture, edit the call's notes and report a
 * problem. The notes rules share two marks: the memory keeps the editor's id, while the state
 * shows everybody the editor's name. Starting to edit sets both, and a cancel counts only while
 * both still stand for the sender. A save doesn't ask who the editor is; it compares the text with
 * the notes in the state and then clears the shown name.
 */
import type { ConferenceState } from '../../../../../src/protocol/conference.ts';
import { clashesOf, doNotesFit, onTopOf } from '../../../../../src/shared/rules/callNotes.ts';
import { textOf } from '../../../../core/fieldsOf.ts';
import { readNotes } from '../../calls.ts';
import type { Memory } from '../memory.ts';
import { changeActive, participantIn, withMetadata } from '../state.ts';
import {
  bySkill,
  everybody,
  handOn,
  LONGEST_NAME,
  notify,
  oneself,
  oneselfWith,
  refuse,
  type Rules,
} from './rule.ts';

const LONGEST_COMMENTS = 10_000;

/**
 * Both edges count, so 0 and 1 pass. NaN fails both comparisons and is turned away too.
 */
const isInPicture = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && value <= 1;

/** Takes a member's name off the notes, if it stands there. */
export const stopEditing = (state: ConferenceState, { editor }: Memory, id: string): ConferenceState =>
  editor === id && state.information.editor
    ? { ...state, information: { ...state.information, editor: null } }
    : state;

export const collaborationRules: Rules = {
  hand: {
    // Nobody raises another's hand.
    may: (actor, target, params) =>
      bySkill('hand')(actor, target, params) && (actor.id === target.id || params.raise === false),
    does(state, { sender, params, targets }) {
      const hand = params.raise === true;
      // Members whose hand already stands as asked are left out, so that the notice goes only to
      // those for whom something changes.
      const moved = targets.filter(
        (id) => participantIn(state, 'activeArea', id)?.live.metadata.hand !== hand,
      );
      const after = changeActive(state, moved, (member) => withMetadata(member, { hand }));
      return notify(after, { sender, targets: moved }, 'REMOTE_LOWERED_HAND');
    },
  },

  pointer: {
    may: oneselfWith('pointer'),
    does(state, { sender, params: { x, y, uuid } }) {
      if (!isInPicture(x) || !isInPicture(y)) return state;
      // The colour tells who points, so it is not the sender's to choose.
      const { color } = participantIn(state, 'activeArea', sender.id)!.live.metadata;
      return handOn(
        state,
        { sender, targets: everybody(state) },
        { name: 'pointer', params: { x, y, color, uuid: textOf(uuid, LONGEST_NAME) } },
      );
    },
  },

  conference_notes_edit: {
    may: oneselfWith('conference_notes_edit'),
    does(state, { sender, memory }) {
      // Whoever starts last takes the notes over. The former editor's id no longer matches then,
      // so their late cancel can't take the new name away.
      memory.editor = sender.id;
      return { ...state, information: { ...state.information, editor: sender.name || sender.id } };
    },
  },

  conference_notes_cancel: {
    may: oneself,
    does: (state, { sender, memory }) => stopEditing(state, memory, sender.id),
  },

  conference_notes_save: {
    may: oneselfWith('conference_notes_save'),
    does(state, { sender, params }) {
      const written = readNotes(params);
      const work = { notes: written, before: readNotes(params.before) };
      const saved = readNotes(state.information);
      // With `before`, the sender's changes are merged onto what is saved now, and a clash leaves
      // the state as it is. Without it, the text replaces the saved notes whole.
      if (params.before && clashesOf(work, saved).length > 0) return state;
      const notes = params.before ? onTopOf(work, saved).notes : written;
      if (!doNotesFit(notes, saved)) return refuse(state, sender, 'conference_notes_save');
      return { state: { ...state, information: { ...notes, editor: null } }, notes };
    },
  },

  problem_report: {
    may: bySkill('problem_report'),
    does: (state, act) =>
      handOn(state, act, {
        name: 'problem_report',
        params: { comments: textOf(act.params.comments, LONGEST_COMMENTS), inquirer: act.sender.id },
      }),
  },
};
