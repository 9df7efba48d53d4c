import { useState } from 'react';

import type { CadCommands } from '../../../../../protocol/cadViewer.ts';
import { CheckLine } from '../../../../../ui/inputs/CheckLine.tsx';
import { StyledTextField } from '../../../../../ui/inputs/StyledTextField.tsx';
import type { DialogProps, Dialogs } from '../../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../../core/texts/useTexts.ts';
import { isGltf } from '../../scene/files/loadModel.ts';
import type { OpenViewer } from '../../state/viewer.ts';
import { ViewerDialogFrame } from './ViewerDialogFrame.tsx';

interface Offer {
  suggestedName: string;
  /** Only the scene of a mesh archive can leave parts out. */
  canDropParts: boolean;
}

function SaveSceneDialog({ locals, close, cancel }: DialogProps<Offer, CadCommands['saveScene']>) {
  const t = useTexts();
  const [name, setName] = useState('');
  const [hideObjects, setHideObjects] = useState(true);
  const save = () => close({ name: name.trim() || locals.suggestedName, hideObjects });

  return (
    <ViewerDialogFrame title={t('dialog.cadViewer.sceneTitel')} onSave={save} onCancel={cancel}>
      {locals.canDropParts && (
        <CheckLine
          label={t('dialog.cadViewer.sceneObjects')}
          checked={hideObjects}
          onChange={setHideObjects}
        />
      )}
      <form
        onSubmit={(event) => {
          event.preventDefault();
          save();
        }}
      >
        <StyledTextField
          fullWidth
          label={t('dialog.cadViewer.sceneName')}
          placeholder={locals.suggestedName}
          slotProps={{ inputLabel: { shrink: true } }}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
      </form>
    </ViewerDialogFrame>
  );
}

export function showSaveSceneDialog(dialogs: Pick<Dialogs, 'show'>, viewer: OpenViewer) {
  const offer = {
    suggestedName: new Date().toISOString().replaceAll(':', '_'),
    canDropParts: !isGltf(viewer.getModel()),
  };
  dialogs.show(SaveSceneDialog, offer, { multiple: true, signal: viewer.signal }).then(
    (scene) => viewer.issue({ command: 'saveScene', ...scene }),
    () => {},
  );
}
