import { useEffect, useState } from 'react';

import type { CourseWithLesson } from '../../../../protocol/instructions.ts';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { createList } from './list.ts';

const TEXTS = 'instructions.main.popup.delete';

/** What goes with an instruction: people's progress, and the courses that were made of it. */
export function DeletionWords({ instructionID }: { instructionID: string }) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const list = useService(createList);
  const [courses, setCourses] = useState<CourseWithLesson[]>([]);

  useEffect(() => {
    const life = new AbortController();
    void list
      .requestCourses(instructionID, life.signal)
      .then((found) => life.signal.aborted || setCourses(found));
    return () => life.abort();
  }, [list, instructionID]);

  const named = (some: CourseWithLesson[]) => some.map(({ title }) => getTranslation(title)).join(', ');
  const emptied = courses.filter(({ isOnlyLesson }) => isOnlyLesson);
  return [
    t(`${TEXTS}.content`),
    ...(courses.length > 0 ? [t(`${TEXTS}.lessons`, { '${0}': named(courses) })] : []),
    ...(emptied.length > 0 ? [t(`${TEXTS}.emptied`, { '${0}': named(emptied) })] : []),
  ].join('\n\n');
}
