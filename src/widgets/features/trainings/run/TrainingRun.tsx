import { useEffect, useState } from 'react';

import type { RunnableCourse } from '../../../../protocol/training.ts';
import { Loader } from '../../../../ui/Loader.tsx';
import type { ScreenProps } from '../../../app/routes.ts';
import { useWidgets } from '../../../app/useWidgets.ts';

/** Leads through one course, lesson by lesson. */
export default function TrainingRun({ params: { id = '' } }: ScreenProps) {
  const { restClient, translationService } = useWidgets();
  const [course, setCourse] = useState<RunnableCourse>();
  useEffect(() => {
    const life = new AbortController();
    restClient
      .call('GET /api/training/:id', { id, signal: life.signal })
      .then(setCourse, () => setCourse(undefined));
    return () => life.abort();
  }, [restClient, id]);
  return course ? <h1>{translationService.getTranslation(course.title)}</h1> : <Loader size="small" />;
}
