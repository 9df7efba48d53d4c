import { useEffect, useState } from 'react';

import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useWidgets } from '../../../app/useWidgets.ts';
import { createTrainingRun } from './run.ts';
import { TrainingViews } from './TrainingViews.tsx';

/** Leads through one course, lesson by lesson, to its result. With "readOnly" its lessons can only be looked at. */
export default function TrainingRun({ params: { id = '' }, query }: ScreenProps) {
  const isReview = query.get('readOnly') === 'true';
  return (
    <Themed>
      <OneCourse key={`${id} ${isReview}`} courseID={id} isReview={isReview} />
    </Themed>
  );
}

function OneCourse(props: { courseID: string; isReview: boolean }) {
  const widgets = useWidgets();
  const [run] = useState(() => createTrainingRun(widgets, props));
  useEffect(() => run.open(), [run]);
  return <TrainingViews run={run} isReview={props.isReview} />;
}
