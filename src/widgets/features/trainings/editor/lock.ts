import type { SentCourse } from '../../../../protocol/training.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createEditLock } from '../../editing/editLock.ts';
import { editableOf } from './courseRules.ts';
import { trainingEditorSlice } from './editorSlice.ts';

/** The edit lock of courses. Who has acquired it finds the course in the editor's slice. */
export const createTrainingLock = ({
  restClient,
  widgetsStore,
}: Pick<Widgets, 'restClient' | 'widgetsStore'>) =>
  createEditLock({
    async acquire(id: string) {
      const stored = await restClient.call('POST /api/training/:id/edit/', { id });
      if (!stored) throw new Error('No response data.');
      return stored;
    },
    read: editableOf,
    load: (course, id) =>
      void widgetsStore.dispatch(trainingEditorSlice.action('TRAINING_BASE_CHANGED', { course, id })),
    refresh: (id) => restClient.call('POST /api/training/:id/edit', { id }),
    save: (id, course: SentCourse, { work }) =>
      restClient.call('POST /api/training/:id', { id, body: { course }, work }),
    release: (id) =>
      restClient.call('POST /api/training/:id', { id, body: { course: null }, ended: `course ${id}` }),
    ended: (id) => restClient.ended(`course ${id}`),
  });
