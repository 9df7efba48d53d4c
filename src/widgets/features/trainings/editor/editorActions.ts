import type { EditedCourse } from '../../../../protocol/training.ts';
import { listIn } from '../../../../shared/checks/listIn.ts';
import { holds } from '../../../../shared/rules/versions.ts';
import type { EditorSteps } from '../../editing/editorFlow.ts';
import { createRecordEditor, type RecordEditorNeeds } from '../../editing/recordEditor.ts';
import { createTrainingView } from '../dashboard/trainingView.ts';
import { viewSlice } from '../dashboard/viewSlice.ts';
import { editableOf, isInChain, isUntouched, newCourse } from './courseRules.ts';
import { trainingEditorSlice } from './editorSlice.ts';
import { createTrainingLock } from './lock.ts';

export type TrainingEditorActions = ReturnType<typeof createTrainingEditorActions>;

/** What one visit of the editor can do. Without an `id` it is for a new course. */
export function createTrainingEditorActions(needs: RecordEditorNeeds, id = '') {
  const { restClient, widgetsStore, router, service } = needs;
  const lock = service(createTrainingLock);
  const plain = trainingEditorSlice.sender(widgetsStore.dispatch);
  const editor = () => trainingEditorSlice.of(widgetsStore.getState());
  const leave = () => router.go('/training?navigation=1');
  /** The server alone decides who is unknown, so a save sends the server's list back. */
  const withUnknown = (course: EditedCourse): EditedCourse => ({
    ...course,
    unknownUsers: editor().originalTraining?.unknownUsers ?? [],
  });

  const visit = createRecordEditor<EditedCourse>(needs, id, lock, {
    name: 'course',
    mark: 'trainingId',
    record: () => editor().course,
    written: (course) => ({ ...course, unknownUsers: [] }),
    loaded: () => editor().originalTraining,
    blank: newCourse,
    content: ({ lessons }) => lessons,
    isUntouched,
    show: (course, original) =>
      plain('TRAINING_RESTORED')({
        course: withUnknown(course),
        originalTraining: original && withUnknown(original),
      }),
    filesOf: ({ avatar }) => avatar,
    mount: plain('TRAINING_EDITOR_MOUNTED'),
    clear: plain('TRAINING_STATE_CLEARED'),
    changeAvatar: plain('TRAINING_AVATAR_CHANGED'),
    changeSharedWith: plain('TRAINING_SHARED_WITH_CHANGED'),
    requestContacts: plain('REQUEST_CONTACTS'),
    responseContacts: plain('RESPONSE_CONTACTS'),
    checkProgress: () => restClient.call('POST /api/training/checkTrainingProgress/:id', { id }),
    requestIsInProgress: plain('REQUEST_TRAINING_IN_PROGRESS'),
    responseIsInProgress: plain('RESPONSE_TRAINING_IN_PROGRESS'),
    server: {
      async get(which) {
        const course = await restClient.call('GET /api/training/:id', { id: which });
        const lessons = listIn(course.lessons).map((lesson) => ({
          ...lesson,
          lessonRef: lesson.lessonRef?._id ?? null,
        }));
        return editableOf({ ...course, lessons });
      },
      async find(sent) {
        const { courses } = await restClient.call('GET /api/training/');
        return listIn(courses).find((course) => holds({ ...editableOf(course), unknownUsers: [] }, sent))
          ?._id;
      },
      create: (edited, { isReset, work }) =>
        restClient.call('POST /api/training/', { body: { course: { ...edited, note: isReset } }, work }),
      update: (which, edited, { isReset, work }) =>
        lock.save(which, { ...withUnknown(edited), note: isReset }, { work }),
    },
    leave,
    startNew: () => router.go('/training/create'),
  });
  async function requestLessons(): Promise<void> {
    plain('REQUEST_LESSONS')();
    try {
      const lessons = listIn(await restClient.call('GET /api/instructions/lessons'));
      // One odd instruction must not take the others down.
      plain('RESPONSE_LESSONS')({ lessons: lessons.filter((one) => one.title && one.steps) });
    } catch (error) {
      console.error(error);
      plain('RESPONSE_LESSONS')({ error });
    }
  }

  const steps: EditorSteps = {
    ...visit,
    async save(isReset) {
      const outcome = await visit.save(isReset);
      if (outcome === false) {
        // A lesson may have been deleted meanwhile: then the next press saves the course without it.
        void requestLessons();
        // Or another course builds on this one by now.
        await service(createTrainingView).requestTrainings();
      }
      return outcome;
    },
    fault() {
      const { locales, title } = editor().course;
      const untitled = locales.find((code) => !title[code]);
      if (!untitled) return undefined;
      // Behind the note the form shows the title that is missing.
      plain('TRAINING_LOCALIZATION_CHANGED')({ selectedLocale: untitled });
      return 'instructions.editor.instructionForm.popup.note.content.noTitle';
    },
    concernsOthers: () =>
      isInChain(editor().course, viewSlice.of(widgetsStore.getState()).courses, editor().originalId),
    leave,
  };

  return {
    mode: visit.mode,
    steps,
    visit: visit.visit,
    isReady: visit.isReady,
    open: visit.open,
    changeAvatar: visit.changeAvatar,
    changeSharedWith: visit.changeSharedWith,

    requestLessons,

    changeLocalization: plain('TRAINING_LOCALIZATION_CHANGED'),
    changeTitle: plain('TRAINING_TITLE_CHANGED'),
    changeDescription: plain('TRAINING_DESCRIPTION_CHANGED'),
    changePercent: plain('TRAINING_PERCENT_CHANGED'),
    changeActivPassInPercent: plain('TRAINING_PERCENT_ACTIV_CHANGED'),
    updateOptionalDependency: plain('TRAINING_UPDATE_OPTIONAL_DEPENDENCY'),
    changeFinalized: plain('TRAINING_FINALIZED_CHANGED'),
    addTags: plain('TRAINING_ADD_TAGS'),
    updateLessons: plain('TRAINING_UPDATE_LESSONS'),
    dragStep: plain('LESSON_DRAGGED'),
    changePercentForLesson: plain('LESSON_PERCENT_CHANGED'),
    changeActivPassInPercentForLesson: plain('LESSON_PERCENT_ACTIV_CHANGED'),
    updateDependencies: plain('TRAINING_UPDATE_DEPENDENCIES'),
  };
}
