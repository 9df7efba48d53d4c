import { useEffect, useLayoutEffect, useState } from 'react';

import { useRunningUploads } from '../../../ui/files/runningUploads.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { createEditorFlow, type EditorSteps } from './editorFlow.ts';

/** The flow and the uploads of an editor's page. `steps` are taken when the page appears. */
export function useEditorFlow(steps: EditorSteps) {
  const uploads = useRunningUploads();
  const [flow] = useState(() => createEditorFlow(steps, uploads));
  useEffect(() => flow.begin(), [flow]);
  // The editor and its list scroll in one window.
  useLayoutEffect(() => {
    window.scrollTo(0, 0);
    return () => window.scrollTo(0, 0);
  }, []);
  const saving = useValue(flow.saving);
  return {
    flow,
    uploads,
    isBusy: saving !== null,
    canCancel: !saving?.isSent,
    dialog: useValue(flow.dialog),
  };
}
