import { Icon } from '../../../../ui/icons/Icon.tsx';
import { SortableList } from '../../../../ui/inputs/SortableList.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { StepForm } from './StepForm.tsx';
import { useEditor, useEditorActions } from './useEditor.ts';

import './steps.css';

export function StepList() {
  const { addStep, dragStep } = useEditorActions();
  const t = useTexts();
  const ids = useEditor(({ instruction }) => instruction.steps.map(({ id }) => id));
  const addButton = (where: 'addFirst' | 'addLast', index: number) => (
    <button type="button" className="bar-button" onClick={() => addStep(index)} vuzix-focus="true">
      <Icon name="add" />
      {t(`instructions.editor.stepList.${where}`)}
    </button>
  );
  return (
    <div className="instruction-steps">
      {addButton('addFirst', 0)}
      <SortableList ids={ids} onDrop={dragStep}>
        {(id, index, handle) => <StepForm id={id} number={index + 1} handle={handle} />}
      </SortableList>
      {ids.length > 0 && addButton('addLast', ids.length)}
    </div>
  );
}
