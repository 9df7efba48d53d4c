// @vitest-environment happy-dom
import { expect, it } from 'vitest';

import type { Course } from '../../../../../protocol/training.ts';
import { createTranslationService } from '../../../../app/translations.ts';
import { visibleEntries, type ListView } from '../../../listing/listView.ts';
import { aCourse, progressIn } from '../../testing.ts';
import { listedFor, courseProgressOf, taggedWith, type Filter } from './cardRules.ts';

const eve = { _id: 'eve', name: 'Eve', email: 'eve@example.com', role: 'technician' } as const;
const withLesson = (title: string, change: Partial<Course> = {}) =>
  aCourse(title, { lessons: [{ lessonRef: 'x', passInPercent: { active: false, percent: 70 } }], ...change });

const courses = [
  withLesson('belt', { creator: eve, tags: ['line', 'new'], finalized: true, date: '2023-01-01' }),
  withLesson('Axle (old)', { dependencies: ['belt'], tags: ['line'], date: '2024-01-01' }),
  withLesson('Pump', { creator: { _id: 'max', name: 'Max' }, dependencies: ['valve'], finalized: true }),
  withLesson('Crane', { dependencies: ['Pump'] }),
  aCourse('Draft'),
];
const trainings = [
  // A trainer's list holds everybody's.
  progressIn('Pump', 'Finished', 'max'),
  progressIn('belt', 'Finished'),
  progressIn('Axle (old)', 'In progress'),
  progressIn('Crane', 'Failed'),
];
const progress = courseProgressOf(eve, trainings, { courses, optionalDependencies: ['valve', 'Pump'] });

it('lets a person start what has lessons, and whose prerequisites they have finished or can’t see', () => {
  const startable = courses.map(({ _id }) => _id).filter(progress.isStartable);
  expect(startable).toEqual(['belt', 'Axle (old)', 'Pump']);
});

it.each<[Partial<ListView<Filter>>, string[], string]>([
  [{}, [], 'Axle (old), belt, Crane, Draft, Pump'],
  [{ sort: { key: 'date', direction: 'up' }, searchText: 'belt|axle' }, [], 'belt, Axle (old)'],
  [{ filters: ['assigned', 'finished'] }, [], 'belt, Draft, Pump'],
  [{ filters: ['inProgress'] }, [], 'Axle (old)'],
  [{ filters: ['myInstructions'] }, [], 'belt'],
  [{ filters: ['sharedInstructions'] }, [], 'Axle (old), Crane, Draft, Pump'],
  [{ filters: ['finalizedInstructions'], searchText: 'MAX' }, [], 'Pump'],
  [{}, ['new', 'line'], 'Axle (old), belt'],
  [{ searchText: '(' }, [], 'Axle (old)'],
])('the view %j with the tags %j lists %s', (change, tags, titles) => {
  const view: ListView<Filter> = {
    searchText: '',
    sort: { key: 'name', direction: 'up' },
    filters: [],
    ...change,
  };
  const listed = listedFor('eve', courses, progress, createTranslationService());
  const visible = visibleEntries(taggedWith(listed, tags), view);
  expect(visible.map(({ _id }) => _id).join(', ')).toBe(titles);
});
