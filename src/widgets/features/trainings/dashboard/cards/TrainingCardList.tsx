import { useDeferredValue, useMemo } from 'react';

import type { Course } from '../../../../../protocol/training.ts';
import { useBookmark } from '../../../../../ui/hooks/useBookmark.ts';
import { useKit } from '../../../../../ui/kit.ts';
import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { GrowingList } from '../../../listing/GrowingList.tsx';
import { ListHead } from '../../../listing/ListHead.tsx';
import { visibleEntries, type ListView } from '../../../listing/listView.ts';
import { viewSlice } from '../viewSlice.ts';
import {
  listedFor,
  taggedWith,
  tagsOf,
  TRAINEE_FILTERS,
  TRAINER_FILTERS,
  type Filter,
  type CourseProgress,
} from './cardRules.ts';
import { TrainingCard, type CardHandlers, type Viewer } from './TrainingCard.tsx';

interface View extends ListView<Filter> {
  tags: string[];
}

const BY_NAME: View = { searchText: '', sort: { key: 'name', direction: 'up' }, filters: [], tags: [] };

interface TrainingCardListProps extends CardHandlers {
  progress: CourseProgress;
  viewer: Viewer;
  busyIds: string[];
}

/** The courses that a person can see, with what finds one of many. */
export function TrainingCardList({ progress, viewer, busyIds, ...handlers }: TrainingCardListProps) {
  const t = useTexts();
  const { isVuzix, isHmt1 } = useKit();
  const { translationService } = useWidgets();
  const courses = useWidgetsState((state) => viewSlice.of(state).courses);
  const userId = useWidgetsState(({ user }) => user.me.user?._id);

  const bookmark = useBookmark('TRAINING', BY_NAME);
  const { view, change } = bookmark;
  // The field answers each key at once, however many cards follow it.
  const shownView = useDeferredValue(view);
  const listed = useMemo(
    () => listedFor(userId, courses, progress, translationService),
    // oxlint-disable-next-line react/memo-dependencies, react/exhaustive-deps -- titles and dates change with the texts
    [userId, courses, progress, translationService, t],
  );
  const tags = useMemo(() => tagsOf(courses), [courses]);
  const shown = useMemo(
    () => visibleEntries(taggedWith(listed, shownView.tags), shownView),
    [listed, shownView],
  );

  const filters = viewer.isTrainer
    ? TRAINER_FILTERS.map((name) => ({ name, text: t(`instructions.main.input.filter.${name}`) }))
    : TRAINEE_FILTERS.map((name) => ({ name, text: t(`training.view.generalInformation.${name}`) }));

  return (
    <>
      <ListHead<Filter>
        view={view}
        filters={filters}
        onChange={(next) => change({ ...view, ...next })}
        tags={{ known: tags, chosen: view.tags, onChoose: (chosen) => change({ ...view, tags: chosen }) }}
      />
      {!isVuzix && !isHmt1 && (
        <>
          {shown.length === 0 && <ListNotice icon="search_off" text={t('training.view.fallback')} />}
          <GrowingList entries={shown} className="card-grid" bookmark={bookmark}>
            {(course: Course) => (
              <TrainingCard
                key={course._id}
                course={course}
                progress={progress}
                viewer={viewer}
                isBusy={busyIds.includes(course._id)}
                {...handlers}
              />
            )}
          </GrowingList>
        </>
      )}
    </>
  );
}
