import type { EditedCourse, Lesson, PassRate } from '../../../src/protocol/training.ts';
import { LANGUAGE_CODES } from '../../../src/shared/texts/texts.ts';
import { areUnique, checkedFile, checkedText, demand, FILE } from '../../core/checks.ts';
import type { Shaped } from '../../core/shape.ts';

const PASS_RATE = { active: 'flag', percent: 'number' } as const;

export const COURSE = {
  avatar: [FILE],
  title: {},
  description: {},
  dependencies: ['text'],
  optionalDependency: 'flag',
  lessons: [{ lessonRef: 'text', passInPercent: PASS_RATE }],
  sharedWithUsers: ['text'],
  sharedWithTeams: ['text'],
  locales: ['text'],
  localesInEdit: ['text'],
  passInPercent: PASS_RATE,
  tags: ['text'],
  finalized: 'flag',
  note: 'flag',
} as const;

export const PROGRESS = {
  currentInstruction: 'text',
  currentStep: 'number',
  currentMultipleChoice: {
    instructionId: 'text',
    answers: [{ stepId: 'text', answers: ['text'] }],
  },
} as const;

function checkedPassRate(sent?: Shaped<typeof PASS_RATE> | null): PassRate {
  const { active, percent } = sent ?? {};
  demand(typeof percent === 'number' && percent <= 100);
  return { active: active === true, percent };
}

/** The valid fields of a sent course. The ids of users in it are checked later. */
export function checkedCourse(sent: Shaped<typeof COURSE>): Omit<EditedCourse, 'unknownUsers'> {
  const lessons = (sent.lessons ?? []).map(({ lessonRef, passInPercent }): Lesson<string> => {
    demand(lessonRef);
    return { lessonRef, passInPercent: checkedPassRate(passInPercent) };
  });
  const locales = sent.locales ?? [];
  const localesInEdit = sent.localesInEdit ?? [];
  const codes = [...locales, ...localesInEdit];
  demand(locales.length > 0 && areUnique(codes) && codes.every((code) => LANGUAGE_CODES.includes(code)));
  demand(areUnique(lessons.map(({ lessonRef }) => lessonRef)));
  const avatar = (sent.avatar ?? []).map(checkedFile);
  demand(avatar.length <= 1);
  return {
    avatar,
    title: checkedText(sent.title),
    description: checkedText(sent.description),
    dependencies: [...new Set(sent.dependencies ?? [])],
    optionalDependency: sent.optionalDependency === true,
    lessons,
    sharedWithUsers: [...new Set(sent.sharedWithUsers ?? [])],
    sharedWithTeams: [...new Set(sent.sharedWithTeams ?? [])],
    locales,
    localesInEdit,
    passInPercent: checkedPassRate(sent.passInPercent),
    tags: sent.tags ?? [],
    finalized: sent.finalized === true,
  };
}
