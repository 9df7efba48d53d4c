import { createContext, useContext } from 'react';
import { shallowEqual } from 'react-redux';

import { useKit } from '../../../../ui/kit.ts';
import { useWidgetsState } from '../../../app/useWidgets.ts';
import type { InstructionEditorActions } from './editorActions.ts';
import { editorSlice, type Editor } from './editorSlice.ts';

export const EditorActionsContext = createContext<InstructionEditorActions | null>(null);

export function useEditorActions(): InstructionEditorActions {
  const actions = useContext(EditorActionsContext);
  if (!actions) throw new Error('A part of the instruction editor stands outside it.');
  return actions;
}

/** Each part reads what it shows and no more, so that a key press draws one thing. */
export const useEditor = <Value>(select: (editor: Editor) => Value): Value =>
  useWidgetsState((state) => select(editorSlice.of(state)), shallowEqual);

/** The files that an instruction may name. */
export const OF_AN_INSTRUCTION = { instructionId: null };

export const useUploadTarget = () => ({
  url: `${useKit().server}/api/files/`,
  additionalMetadata: OF_AN_INSTRUCTION,
});
