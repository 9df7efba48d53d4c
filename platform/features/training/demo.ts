import type { LessonAnswers } from '../../../src/protocol/training.ts';
import { rightAnswers } from '../../../src/shared/rules/trainings.ts';
import type { Records } from '../../core/records.ts';
import { dateIn, DAY, HOUR } from '../../core/time.ts';
import { enableForDemoTeams, SERVICE_CENTER } from '../account/demo.ts';
import { openInstructions } from '../instructions/table.ts';
import { gradeCourse } from './grading.ts';
import { entryId, openCourses, openEntries, type Entry, type StoredCourse } from './table.ts';

type Words = [en: string, de: string];

interface DemoCourse {
  _id: string;
  daysAgo: number;
  title: Words;
  description: Words;
  /** Each with its pass rate, if it has one. */
  lessons: [instruction: string, percent?: number][];
  creator?: string;
  percent?: number;
  dependencies?: string[];
  optionalDependency?: boolean;
  tags: string[];
  finalized?: boolean;
}

const COURSES: DemoCourse[] = [
  {
    _id: 'press-safety',
    daysAgo: 80,
    title: ['Safety at the press', 'Sicherheit an der Presse'],
    description: [
      'For everybody who works near a press.\nTakes ten minutes.',
      'Für alle, die in der Nähe einer Presse arbeiten.\nDauert zehn Minuten.',
    ],
    lessons: [['light-curtain-test']],
    tags: ['safety', 'press'],
  },
  {
    _id: 'power-unit-basics',
    daysAgo: 75,
    creator: 'lead',
    title: ['How a power unit works', 'So arbeitet ein Aggregat'],
    description: ['For those who are new to hydraulics.', 'Für alle, denen Hydraulik neu ist.'],
    lessons: [['filter-change']],
    optionalDependency: true,
    tags: ['hydraulics'],
  },
  {
    _id: 'gearbox-care',
    daysAgo: 70,
    title: ['Gearbox care', 'Getriebepflege'],
    description: [
      'Oil, noise and seals. Ends with three questions.',
      'Öl, Geräusch und Dichtungen. Endet mit drei Fragen.',
    ],
    lessons: [['filter-change'], ['gearbox-check', 60]],
    percent: 60,
    dependencies: ['press-safety'],
    tags: ['gearbox', 'monthly'],
  },
  {
    _id: 'hydraulics-service',
    daysAgo: 60,
    creator: 'lead',
    title: ['Hydraulics service', 'Hydraulikservice'],
    description: ['The 2000-hour service of the HP 180.', 'Der 2000-Stunden-Service des HP 180.'],
    lessons: [['filter-change']],
    dependencies: ['press-safety', 'power-unit-basics'],
    tags: ['hydraulics'],
  },
  {
    _id: 'line-certificate',
    daysAgo: 50,
    title: ['Certificate for line 4', 'Zertifikat für Linie 4'],
    description: ['Whoever has it may service the line alone.', 'Wer es hat, darf die Linie allein warten.'],
    lessons: [['light-curtain-test'], ['gearbox-check', 100], ['filter-change']],
    percent: 80,
    dependencies: ['gearbox-care', 'hydraulics-service'],
    tags: ['certificate', 'press', 'gearbox', 'hydraulics'],
  },
  {
    _id: 'conveyor-belts',
    daysAgo: 2,
    title: ['Conveyor belts', 'Förderbänder'],
    description: ['Draft.', 'Entwurf.'],
    lessons: [['belt-tension']],
    tags: ['conveyor'],
    finalized: false,
  },
];

const OPTIONAL_FOR = ['colleague-1', 'colleague-3'];
/** All others get their courses through the certificate. */
const IN_TRAINING = ['technician', ...Array.from({ length: 20 }, (_, place) => `colleague-${place * 2 + 1}`)];

function assignedTo({ _id }: DemoCourse): string[] {
  if (_id === 'line-certificate') return IN_TRAINING;
  return _id === 'power-unit-basics' ? OPTIONAL_FOR : [];
}

const storedCourse = (course: DemoCourse): StoredCourse => {
  const { _id, title, description, lessons, creator = 'expert', percent, tags, finalized = true } = course;
  const rate = (value?: number) => ({ active: value !== undefined, percent: value ?? 70 });
  return {
    _id,
    avatar: [],
    title: { en: title[0], de: title[1] },
    description: { en: description[0], de: description[1] },
    dependencies: course.dependencies ?? [],
    optionalDependency: course.optionalDependency === true,
    lessons: lessons.map(([lessonRef, own]) => ({ lessonRef, passInPercent: rate(own) })),
    sharedWithUsers: assignedTo(course),
    sharedWithTeams: [],
    locales: ['en', 'de'],
    localesInEdit: [],
    passInPercent: rate(percent),
    tags,
    finalized,
    creator,
    date: dateIn(-course.daysAgo * DAY),
  };
};

/** Six courses, of which the technician has one of every state, and twenty colleagues on their way. */
export function addDemoTrainings(records: Records) {
  enableForDemoTeams(records, 'TRAINING');
  enableForDemoTeams(records, 'TRAINING_CARE', [SERVICE_CENTER]);
  const courses = openCourses(records);
  const entries = openEntries(records);
  const instructions = openInstructions(records);
  const stored = new Map(COURSES.map((course) => [course._id, courses.save(storedCourse(course))]));

  const instructionsOf = (course: StoredCourse) =>
    course.lessons.map(({ lessonRef, passInPercent }) => ({
      instruction: instructions.read(instructions.heads.get(lessonRef ?? '')!),
      passInPercent,
    }));

  /** Some get their last question wrong. */
  function answersIn(course: StoredCourse, isFaultless: boolean): LessonAnswers[] {
    return instructionsOf(course).map(({ instruction }) => ({
      instructionId: instruction._id,
      answers: instruction.steps.flatMap(({ _id: stepId = '', multiplechoice }, place) => {
        if (!multiplechoice) return [];
        const right = rightAnswers(multiplechoice);
        const isLast = place === instruction.steps.length - 1;
        return { stepId, answers: isFaultless || !isLast ? right : right.toReversed() };
      }),
    }));
  }

  function finish(user: string, id: string, daysAgo: number, isFaultless = true) {
    const course = stored.get(id)!;
    const answers = answersIn(course, isFaultless);
    const { score } = gradeCourse(instructionsOf(course), course.passInPercent, answers);
    const started = dateIn(-daysAgo * DAY);
    const ended = dateIn(HOUR - daysAgo * DAY);
    save(user, id, { state: 'Finished', started, ended, lesson: null, step: -1, answers, score });
  }

  function take(user: string, id: string, daysAgo: number, step: number) {
    const lesson = stored.get(id)!.lessons[0]!.lessonRef;
    save(user, id, { state: 'In progress', started: dateIn(-daysAgo * DAY), lesson, step, answers: [] });
  }

  const save = (user: string, course: string, entry: Omit<Entry, '_id' | 'user' | 'course'>) =>
    entries.save({ _id: entryId(course, user), user, course, ...entry });

  finish('technician', 'press-safety', 21);
  take('technician', 'gearbox-care', 1, 2);
  for (const [place, user] of IN_TRAINING.slice(1).entries()) {
    if (place % 7 === 6) continue;
    finish(user, 'press-safety', 48 - place);
    if (place % 3 === 0) take(user, 'gearbox-care', 20 - place, place % 4);
    else finish(user, 'gearbox-care', 40 - place, place % 2 === 0);
    if (place % 5 === 0) finish(user, 'hydraulics-service', 30 - place);
    if (place === 5 || place === 10) finish(user, 'line-certificate', 12 - place);
  }
}
