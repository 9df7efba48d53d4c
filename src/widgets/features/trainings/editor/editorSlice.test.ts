// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest';

import type { Course } from '../../../../protocol/training.ts';
import type { Action } from '../../../app/store/slice.ts';
import { createWidgetsStore } from '../../../app/store/store.ts';
import { anInstruction } from '../../instructions/testing.tsx';
import { editableOf, newCourse } from './courseRules.ts';
import { trainingEditorSlice } from './editorSlice.ts';
import { dropAmongAll, shownLessons } from './lessons/lessonRules.ts';

const { action } = trainingEditorSlice;

function after(stored: Partial<Course>, ...actions: Action[]) {
  const store = createWidgetsStore();
  const course = editableOf({ ...newCourse('en'), _id: 'line', date: '', ...stored });
  for (const one of [action('TRAINING_BASE_CHANGED', { course, id: 'line' }), ...actions])
    store.dispatch(one);
  return trainingEditorSlice.of(store.getState());
}

const lesson = (lessonRef: string | null, percent = 70) => ({
  lessonRef,
  passInPercent: { active: percent !== 70, percent },
});

test.each<[number | string, number]>([
  ['', 0],
  ['abc', 0],
  ['150', 100],
  ['12.5', 12.5],
  ['62,5', 62.5],
  ['６５', 65],
  [' 42%', 42],
  ['-5', -5],
  [65, 65],
])('a pass rate of "%s" is %d percent', (value, percent) => {
  const { course } = after({}, action('TRAINING_PERCENT_CHANGED', { value }));
  expect(course.passInPercent.percent).toBe(percent);
});

describe('lessons', () => {
  const lessons = [lesson('A'), lesson('hidden'), lesson('B', 90), lesson('C')];
  const orderOf = ({ course }: ReturnType<typeof after>) =>
    course.lessons.map(({ lessonRef }) => lessonRef).join(' ');

  test('that are chosen again keep their places and pass rates; new ones follow', () => {
    const editor = after({ lessons }, action('TRAINING_UPDATE_LESSONS', { lessons: ['D', 'B', 'A'] }));
    expect(editor.course.lessons).toEqual([lesson('A'), lesson('B', 90), lesson('D')]);
  });

  test.each([
    [0, { index: 1 }, 'hidden B A C'],
    [2, { index: 0 }, 'C A hidden B'],
    [1, { index: 1 }, 'A hidden B C'],
    [0, null, 'A hidden B C'],
  ])('move past a hidden one: %d to %j', (index, destination, order) => {
    const shown = shownLessons(
      lessons,
      ['A', 'B', 'C'].map((id) => anInstruction(id)),
    );
    const drop = dropAmongAll({ source: { index }, destination }, shown);
    expect(orderOf(after({ lessons }, action('LESSON_DRAGGED', drop)))).toBe(order);
  });
});

test('a course from which a server left things out, or that names a lesson that is gone, can be edited', () => {
  const lessons = [lesson(null), { ...lesson('A'), passInPercent: undefined! }];
  const stored = { title: { de: 'Linie' }, lessons, tags: undefined };
  const { course, originalTraining } = after(stored, action('TRAINING_TITLE_CHANGED', 'Line'));
  expect(course).toMatchObject({ title: { de: 'Linie', en: 'Line' }, tags: [], lessons: [lesson('A')] });
  expect(originalTraining?.title.en).toBe('');
});

test('a lesson that was deleted since it was chosen leaves the course; one that the stored course has stays', () => {
  const { course } = after(
    { lessons: [lesson('A')] },
    action('TRAINING_UPDATE_LESSONS', { lessons: ['A', 'B', 'C'] }),
    action('RESPONSE_LESSONS', { lessons: [anInstruction('C')] }),
  );
  expect(course.lessons.map(({ lessonRef }) => lessonRef)).toEqual(['A', 'C']);
});
