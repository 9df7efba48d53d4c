import { useEffect, useLayoutEffect, useState } from 'react';

import { untilUp } from '../../../shared/line.ts';
import { useRunningUploads } from '../../../ui/files/runningUploads.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useWidgets } from '../../app/useWidgets.ts';
import { createEditorFlow, type EditorSteps } from './editorFlow.ts';

/** The flow and the uploads of an editor's page. `steps` are taken when the page appears. */
export function useEditorFlow(steps: EditorSteps) {
  const { line } = useWidgets();
  const uploads = useRunningUploads();
  const [flow] = useState(() => {
    async function haveArrived() {
      // A save without a line would fail. Until that is back it can be called off, and people go on with the form.
      await untilUp(line, new AbortController().signal);
      return uploads.haveArrived();
    }
    return createEditorFlow(steps, { ...uploads, haveArrived });
  });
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
