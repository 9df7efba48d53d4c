import { expect, test } from 'vitest';

import { isAnsweredRightly } from '../../../src/shared/rules/trainings.ts';
import { assignmentsIn, isInCircle } from './chain.ts';
import { gradeCourse } from './grading.ts';

const answers = ['a', 'b', 'c'].map((id) => ({ id, title: {}, correct: id !== 'c' }));

test.each([
  ['normal', ['b', 'a'], true],
  ['normal', ['a'], false],
  ['normal', ['a', 'a'], false],
  ['normal', ['a', 'b', 'c'], false],
  ['order', ['a', 'b', 'c'], true],
  ['order', ['a', 'c', 'b'], false],
  ['order', [], false],
] as const)('a question of the kind "%s" answered with %j is right: %s', (multVariant, given, isRight) => {
  expect(isAnsweredRightly({ multVariant, answers }, [...given])).toBe(isRight);
});

test.each([
  [2, 66.7, 66.8],
  // Exactly, they are more than people read.
  [1, 33.33, 33.34],
])('%i of three are enough for a pass rate of %f, and not for one of %f', (count, enough, tooMuch) => {
  const question = {
    question: {},
    answers,
    choices: 2,
    multVariant: 'normal',
    mustBeCorrect: false,
  } as const;
  const steps = ['1', '2', '3'].map((_id) => ({ _id, multiplechoice: question }));
  const given = steps.slice(0, count).map(({ _id }) => ({ stepId: _id, answers: ['a', 'b'] }));
  const lesson = { instruction: { _id: 'oil', steps }, passInPercent: { active: false, percent: 0 } };
  const passedAt = (percent: number) =>
    gradeCourse([lesson], { active: true, percent }, [{ instructionId: 'oil', answers: given }]).isPassed;
  expect([enough, tooMuch].map(passedAt)).toEqual([true, false]);
});

test('whoever has a course has what it builds on, round a circle and past what is optional', () => {
  const course = (_id: string, dependencies: string[], sharedWithUsers: string[] = [], more = {}) => ({
    _id,
    dependencies,
    sharedWithUsers,
    sharedWithTeams: [],
    optionalDependency: false,
    ...more,
  });
  const all = [
    course('top', ['left', 'optional', 'gone'], ['tara']),
    course('left', ['base', 'left']),
    course('optional', ['base'], ['olga'], { optionalDependency: true }),
    course('base', []),
  ];
  const users = (id: string) => [...assignmentsIn(all).get(id)!.users].toSorted();
  expect(['top', 'left', 'optional', 'base'].map(users)).toEqual([
    ['tara'],
    ['tara'],
    ['olga'],
    ['olga', 'tara'],
  ]);
  expect(isInCircle(course('base', ['top']), all.slice(0, 3))).toBe(true);
  expect(isInCircle(course('new', ['left']), all)).toBe(false);
});
