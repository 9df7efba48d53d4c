import type { ContactRecord } from '../../../../protocol/contacts.ts';
import type { MediaFile } from '../../../../protocol/files.ts';
import type { Instruction } from '../../../../protocol/instructions.ts';
import type { EditedCourse, Lesson, PassRate } from '../../../../protocol/training.ts';
import type { TeamRecord } from '../../../../protocol/user.ts';
import { afterDrop, type Drop } from '../../../../ui/inputs/drop.ts';
import { slice } from '../../../app/store/slice.ts';
import { localize, publishedOr, type LocalizationChange } from '../../editing/localization.ts';
import type { ContactsOutcome, Opening, ProgressCheck } from '../../editing/recordEditor.ts';
import { toggleSharing, type SharingChange } from '../../editing/sharing.ts';
import { isUntouched, newCourse, percentOf, withChosen } from './courseRules.ts';

export interface TrainingEditor {
  teams: TeamRecord[];
  contacts: ContactRecord[];
  /** The language whose texts the inputs show and change. */
  currentLocale: string;
  course: EditedCourse;
  /** The instructions that may become lessons. */
  lessons: Instruction[];
  haveLessonsFailed?: boolean;
  /** The course as it was loaded. It is there while its lock is held. */
  originalTraining?: EditedCourse;
  originalId?: string;
  requestingContacts?: boolean;
  requestingLessons?: boolean;
  requestingIsUserInProcess?: boolean;
  responseIsInProgress?: ProgressCheck;
  /** Why contacts or lessons did not come. */
  error?: unknown;
}

/** A new course gets its real language when the editor opens. */
const trainingEditorInitialState: TrainingEditor = {
  teams: [],
  contacts: [],
  currentLocale: 'en',
  course: newCourse('en'),
  lessons: [],
};

type State = TrainingEditor;

const changed = (state: State, fields: Partial<EditedCourse>): State => ({
  ...state,
  course: { ...state.course, ...fields },
});

const sets =
  <Field extends keyof EditedCourse>(field: Field) =>
  (state: State, value: EditedCourse[Field]) =>
    changed(state, { [field]: value });

const written = (field: 'title' | 'description') => (state: State, text: string) =>
  changed(state, { [field]: { ...state.course[field], [state.currentLocale]: text } });

const withPassRate = (state: State, { lessonRef }: Lesson, passInPercent: PassRate) =>
  changed(state, {
    lessons: state.course.lessons.map((lesson) =>
      lesson.lessonRef === lessonRef ? { ...lesson, passInPercent } : lesson,
    ),
  });

export const trainingEditorSlice = slice('training.editor', trainingEditorInitialState, {
  TRAINING_EDITOR_MOUNTED(state, { teams, locale = state.currentLocale, mode }: Opening): State {
    // A course that is restored keeps its languages.
    const isNew = mode === 'create' && isUntouched(state.course);
    const course = isNew ? newCourse(locale) : state.course;
    return { ...state, teams, course, currentLocale: publishedOr(course, locale) };
  },
  TRAINING_BASE_CHANGED: (state, { course, id }: { course: EditedCourse; id: string }): State => ({
    ...changed(state, course),
    originalTraining: course,
    originalId: id,
  }),
  /** Somebody goes on with what they have begun; `originalTraining` is what the server has of it by now. */
  TRAINING_RESTORED: (state, restored: Pick<State, 'course' | 'originalTraining'>): State => ({
    ...state,
    ...restored,
  }),
  TRAINING_STATE_CLEARED: () => trainingEditorInitialState,

  TRAINING_LOCALIZATION_CHANGED(state, change: LocalizationChange): State {
    const { lists, deleted, currentLocale } = localize(state.course, state.currentLocale, change);
    const { title, description } = state.course;
    const texts = deleted && {
      title: { ...title, [deleted]: '' },
      description: { ...description, [deleted]: '' },
    };
    return { ...changed(state, { ...lists, ...texts }), currentLocale };
  },
  TRAINING_AVATAR_CHANGED: (state, image?: { file: MediaFile }) =>
    changed(state, { avatar: image ? [image.file] : [] }),
  TRAINING_TITLE_CHANGED: written('title'),
  TRAINING_DESCRIPTION_CHANGED: written('description'),
  TRAINING_ADD_TAGS: sets('tags'),
  TRAINING_FINALIZED_CHANGED: sets('finalized'),
  TRAINING_SHARED_WITH_CHANGED: (state, change: SharingChange) =>
    changed(state, toggleSharing(state.course, change)),
  TRAINING_PERCENT_CHANGED: (state, { value }: { value: number | string }) =>
    changed(state, { passInPercent: { ...state.course.passInPercent, percent: percentOf(value) } }),
  TRAINING_PERCENT_ACTIV_CHANGED: (state, { checked }: { checked: boolean }) =>
    changed(state, { passInPercent: { ...state.course.passInPercent, active: checked } }),
  TRAINING_UPDATE_DEPENDENCIES: (state, { dependencies }: Pick<EditedCourse, 'dependencies'>) =>
    changed(state, { dependencies }),
  TRAINING_UPDATE_OPTIONAL_DEPENDENCY: sets('optionalDependency'),

  TRAINING_UPDATE_LESSONS: (state, { lessons }: { lessons: string[] }) =>
    changed(state, { lessons: withChosen(state.course.lessons, lessons) }),
  LESSON_DRAGGED: (state, drop: Drop) => changed(state, { lessons: afterDrop(state.course.lessons, drop) }),
  LESSON_PERCENT_CHANGED: (state, { value, item }: { value: number | string; item: Lesson }) =>
    withPassRate(state, item, { ...item.passInPercent, percent: percentOf(value) }),
  LESSON_PERCENT_ACTIV_CHANGED: (state, { checked, item }: { checked: boolean; item: Lesson }) =>
    withPassRate(state, item, { ...item.passInPercent, active: checked }),

  REQUEST_LESSONS: (state) => ({ ...state, requestingLessons: true }),
  RESPONSE_LESSONS(state, outcome: { lessons: Instruction[] } | { error: unknown }) {
    const answered = {
      ...state,
      ...outcome,
      haveLessonsFailed: 'error' in outcome,
      requestingLessons: false,
    };
    if ('error' in outcome) return answered;
    // With a lesson that was deleted since it was chosen, the server would take no course.
    const stored = state.originalTraining?.lessons.map(({ lessonRef }) => lessonRef) ?? [];
    const known = new Set([...stored, ...outcome.lessons.map(({ _id }) => _id)]);
    const lessons = state.course.lessons.filter(({ lessonRef }) => known.has(lessonRef));
    return lessons.length < state.course.lessons.length ? changed(answered, { lessons }) : answered;
  },
  REQUEST_CONTACTS: (state) => ({ ...state, requestingContacts: true }),
  RESPONSE_CONTACTS: (state, outcome: ContactsOutcome) => ({
    ...state,
    ...outcome,
    requestingContacts: false,
  }),
  // The instruction editor has its own check, whose answer says nothing about a course.
  REQUEST_TRAINING_IN_PROGRESS: (state) => ({ ...state, requestingIsUserInProcess: true }),
  RESPONSE_TRAINING_IN_PROGRESS: (state, outcome: ProgressCheck) => ({
    ...state,
    requestingIsUserInProcess: false,
    responseIsInProgress: outcome,
  }),
});
