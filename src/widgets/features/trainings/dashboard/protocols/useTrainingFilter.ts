import { useCallback } from 'react';

import { useBookmark } from '../../../../../ui/hooks/useBookmark.ts';
import { useTexts, useWidgetsState } from '../../../../app/useWidgets.ts';

/** A choice between all trainings and the signed-in user's own, as a `SelectList` takes it, kept under the name `list`. */
export function useTrainingFilter(view: 'trainings' | 'users', list = '') {
  const t = useTexts();
  const userId = useWidgetsState(({ user }) => user.me.user?._id);
  const { view: chosen, change } = useBookmark(list, { isMine: false });
  const { isMine } = chosen;
  const all = { id: 'all', text: t(`training.dashboard.protocols.${view}.filter.allTrainings`) };
  const mine = { id: 'mine', text: t(`training.dashboard.protocols.${view}.filter.myTrainings`) };
  return {
    icon: 'school',
    items: [all, mine],
    selectedItem: isMine ? mine : all,
    onSelect: ({ id }: { id: string }) => change({ isMine: id === mine.id }),
    /** Whether a course is shown, by the user who made it. */
    isShown: useCallback(
      (creator: string | undefined) => !isMine || (creator !== undefined && creator === userId),
      [isMine, userId],
    ),
  };
}
