import { createContext, useContext } from 'react';
import { shallowEqual } from 'react-redux';

import { useWidgetsState } from '../../../app/useWidgets.ts';
import { NEW_COURSE } from './dependencies/chain.ts';
import type { TrainingEditorActions } from './editorActions.ts';
import { trainingEditorSlice, type TrainingEditor } from './editorSlice.ts';

export const TrainingActionsContext = createContext<TrainingEditorActions | null>(null);

export function useTrainingActions(): TrainingEditorActions {
  const actions = useContext(TrainingActionsContext);
  if (!actions) throw new Error('A part of the course editor stands outside it.');
  return actions;
}

/** Each part reads what it shows and no more, so that a key press draws one thing. */
export const useTrainingEditor = <Value>(select: (editor: TrainingEditor) => Value): Value =>
  useWidgetsState((state) => select(trainingEditorSlice.of(state)), shallowEqual);

/** The edited course and what it builds on, as the rules of the chain take it. */
export const useEditedLinks = () =>
  useTrainingEditor(({ originalId: id = NEW_COURSE, course: { dependencies } }) => ({ id, dependencies }));
