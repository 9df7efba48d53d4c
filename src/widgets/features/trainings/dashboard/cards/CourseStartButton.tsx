import type { ProgressState } from '../../../../../protocol/training.ts';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import type { TextKey } from '../../../../app/translations.ts';
import { useTexts } from '../../../../app/useWidgets.ts';
import type { CourseProgress } from './cardRules.ts';

import './startButtons.css';

const START = { label: 'training.view.card.button.start', look: '' } as const;

const LOOKS: Record<ProgressState, { label: TextKey; look: string; icon?: string }> = {
  'In progress': { label: 'training.view.card.button.continue', look: 'is-warning' },
  Finished: { label: 'training.view.card.button.showResult', look: 'is-success', icon: 'assessment' },
  Failed: START,
};

interface CourseStartButtonProps {
  course: string;
  progress: CourseProgress;
  /** The result or the way into the course is being fetched. */
  isBusy: boolean;
  onStart(course: string, readOnly: boolean): void;
}

/** Starts a course, goes on with it, or shows its result. */
export function CourseStartButton({ course, progress, isBusy, onStart }: CourseStartButtonProps) {
  const t = useTexts();
  const state = progress.stateIn(course);
  const { label, look, icon } = { icon: undefined, ...((state && LOOKS[state]) ?? START) };
  return (
    <button
      type="button"
      className={`button course-button ${look}`}
      disabled={state !== 'Finished' && !progress.isStartable(course)}
      aria-busy={isBusy}
      onClick={() => !isBusy && onStart(course, false)}
      vuzix-focus="true"
    >
      {icon && <Icon name={icon} />}
      {t(label)}
    </button>
  );
}
