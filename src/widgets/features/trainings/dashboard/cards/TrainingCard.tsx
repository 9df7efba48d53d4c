import { memo } from 'react';

import type { Course } from '../../../../../protocol/training.ts';
import { ResponsiveCard } from '../../../../../ui/cards/ResponsiveCard.tsx';
import { fileAddress } from '../../../../../ui/files/mediaFile.ts';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { assetPaths } from '../../../../app/addresses/assetPaths.ts';
import type { TextKey } from '../../../../app/translations.ts';
import { useTexts, useWidgets } from '../../../../app/useWidgets.ts';
import { CardActionMenu, CardActionRow } from '../../../listing/CardActions.tsx';
import { publishedTexts } from '../../../listing/publishedTexts.ts';
import { bylineOf, type CourseProgress } from './cardRules.ts';
import { CourseStartButton } from './CourseStartButton.tsx';

/** What somebody who looks after courses does with one. */
export type CareAction = 'prerequisites' | 'assignments' | 'edit' | 'delete';

const ACTIONS: Record<CareAction, { icon: string; label: TextKey; words: TextKey }> = {
  prerequisites: {
    icon: 'account_tree',
    label: 'training.view.card.actions.dependency',
    words: 'general.button.prerequisites',
  },
  assignments: {
    icon: 'info',
    label: 'training.view.card.actions.info',
    words: 'general.button.assignments',
  },
  edit: { icon: 'edit', label: 'general.button.edit', words: 'general.button.edit' },
  delete: { icon: 'delete', label: 'general.button.delete', words: 'general.button.delete' },
};

export interface Viewer {
  isTrainer: boolean;
  /** Their team may change courses. */
  isUserAuthorizedToWrite: boolean;
  isExpert: boolean;
  isNarrow: boolean;
}

export interface CardHandlers {
  onStart(course: string, readOnly: boolean): void;
  onAction(action: CareAction, course: Course): void;
}

interface TrainingCardProps extends CardHandlers {
  course: Course;
  progress: CourseProgress;
  viewer: Viewer;
  /** It waits for the server. */
  isBusy: boolean;
}

export const TrainingCard = memo(function TrainingCard(props: TrainingCardProps) {
  const { course, progress, viewer, isBusy, onStart, onAction } = props;
  const t = useTexts();
  const { server } = useKit();
  const { getTranslation, dateToString, dateToStringShort } = useWidgets().translationService;
  const { isTrainer, isUserAuthorizedToWrite, isExpert, isNarrow } = viewer;
  const title = getTranslation(publishedTexts(course.title, course.locales));
  const picture = course.avatar?.[0]?.id;

  /** The course was deleted, and its result stays. */
  const isOver = !isTrainer && !course.lessons?.length;

  const prerequisites = !isOver && (
    <button
      type="button"
      className="bar-button"
      onClick={() => onAction('prerequisites', course)}
      vuzix-focus="true"
    >
      {t('training.view.card.dependencies.requirements')}
    </button>
  );
  const Actions = isNarrow ? CardActionMenu : CardActionRow;
  const care = (isNarrow || isExpert) && (
    <Actions
      label={t('products.catalog.tools', { '{0}': title })}
      actions={(Object.keys(ACTIONS) as CareAction[]).map((name) => {
        const { icon, label, words } = ACTIONS[name];
        return { name, icon, label: t(label), words: t(words) };
      })}
      onChoose={(action) => onAction(action, course)}
    />
  );

  return (
    <ResponsiveCard
      title={title}
      subheader={bylineOf(course, isNarrow && course.creator ? dateToStringShort : dateToString)}
      image={picture ? fileAddress(server, picture) : assetPaths.images.custom.thumbnail}
      content={getTranslation(publishedTexts(course.description, course.locales))}
      headerAction={isUserAuthorizedToWrite ? care : !isNarrow && prerequisites}
      secondAction={!isUserAuthorizedToWrite && prerequisites}
      startAction={
        <div className="course-start">
          {(isTrainer || (!isOver && progress.stateIn(course._id) === 'Finished')) && (
            <button
              type="button"
              className="button course-button is-success"
              disabled={isTrainer && !course.lessons?.length}
              aria-busy={isTrainer && isBusy}
              onClick={() => onStart(course._id, true)}
              vuzix-focus="true"
            >
              <Icon name="visibility" />
              {t('training.view.card.button.content')}
            </button>
          )}
          {!isTrainer && (
            <CourseStartButton course={course._id} progress={progress} isBusy={isBusy} onStart={onStart} />
          )}
        </div>
      }
    />
  );
});
