import { useMemo } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { FullscreenLoader } from '../../../../ui/notices/Loader.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { EditorFrame } from '../../editing/EditorFrame.tsx';
import { useVisit } from '../../editing/useVisit.ts';
import { createInstructionEditorActions } from './editorActions.ts';
import { editorSlice } from './editorSlice.ts';
import { InstructionConflicts } from './InstructionConflicts.tsx';
import { InstructionForm } from './InstructionForm.tsx';
import { StepList } from './StepList.tsx';
import { EditorActionsContext } from './useEditor.ts';

const FORM = 'instructions.editor.instructionForm';

/** Writes a new instruction, or changes the one whose lock the list has acquired. */
export default function InstructionEditor({ params: { id } }: ScreenProps) {
  const widgets = useWidgets();
  const t = useTexts();
  const actions = useMemo(() => createInstructionEditorActions(widgets, id), [widgets, id]);
  useVisit(actions);
  const stored = useWidgetsState((state) => editorSlice.of(state).originalInstruction);
  const title = widgets.translationService.getTranslation(stored?.title ?? {});

  if (!useValue(actions.isReady)) return <FullscreenLoader />;
  return (
    <Themed>
      <EditorActionsContext value={actions}>
        <EditorFrame
          mode={actions.mode}
          steps={actions.steps}
          visit={actions.visit}
          texts={{
            inProgress: `${FORM}.popup.warning.content.userInProgress`,
            failure: `${FORM}.popup.error.content.server`,
            hasYesAndNo: true,
          }}
          Conflicts={InstructionConflicts}
        >
          <h1>{title || t(`${FORM}.text.defaultTitle`)}</h1>
          <InstructionForm />
          <h2>{t('instructions.editor.instructionForm.text.manageSteps')}</h2>
          <StepList />
        </EditorFrame>
      </EditorActionsContext>
    </Themed>
  );
}
