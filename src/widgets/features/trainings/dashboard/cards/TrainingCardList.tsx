import { useDeferredValue, useMemo } from 'react';

import type { Course } from '../../../../../protocol/training.ts';
import { state } from '../../../../../shared/state.ts';
import { useValue } from '../../../../../ui/hooks/useValue.ts';
import { useKit } from '../../../../../ui/kit.ts';
import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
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

const BY_NAME: ListView<Filter> = { searchText: '', sort: { key: 'name', direction: 'up' }, filters: [] };

const NO_TAGS: string[] = [];

/** Who comes back from the editor or a run finds the list as they left it. */
const createChosen = () => ({ view: state(BY_NAME), tags: state(NO_TAGS) });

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

  const chosen = useService(createChosen);
  const view = useValue(chosen.view);
  const chosenTags = useValue(chosen.tags);
  // The field answers each key at once, however many cards follow it.
  const shownView = useDeferredValue(view);
  const listed = useMemo(
    () => listedFor(userId, courses, progress, translationService),
    // oxlint-disable-next-line react/memo-dependencies, react/exhaustive-deps -- titles and dates change with the texts
    [userId, courses, progress, translationService, t],
  );
  const tags = useMemo(() => tagsOf(courses), [courses]);
  const shown = useMemo(
    () => visibleEntries(taggedWith(listed, chosenTags), shownView),
    [listed, chosenTags, shownView],
  );

  const filters = viewer.isTrainer
    ? TRAINER_FILTERS.map((name) => ({ name, text: t(`instructions.main.input.filter.${name}`) }))
    : TRAINEE_FILTERS.map((name) => ({ name, text: t(`training.view.generalInformation.${name}`) }));

  return (
    <>
      <ListHead<Filter>
        view={view}
        filters={filters}
        onChange={chosen.view.set}
        tags={{ known: tags, chosen: chosenTags, onChoose: chosen.tags.set }}
      />
      {!isVuzix && !isHmt1 && (
        <>
          {shown.length === 0 && <ListNotice icon="search_off" text={t('training.view.fallback')} />}
          <GrowingList entries={shown} className="card-grid">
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
