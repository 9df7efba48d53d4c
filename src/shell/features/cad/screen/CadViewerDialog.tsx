import { Activity, use, useEffect, useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { InDialog, type DialogProps } from '../../../core/overlays/dialogs.ts';
import { useShell } from '../../../core/useShell.ts';
import { WaitingArea } from '../../participants/Participants.tsx';
import { createSceneStatus } from '../scene/sceneStatus.ts';
import type { OpenViewer } from '../state/viewer.ts';
import { controlsOf, type Panels } from './controls.ts';
import { HelpBox } from './HelpBox.tsx';
import { SceneView } from './SceneView.tsx';
import { StatusLines } from './StatusLines.tsx';
import { SubBars } from './SubBars.tsx';
import { TopBar } from './TopBar.tsx';
import { ModelTree } from './tree/ModelTree.tsx';
import { useShortcuts } from './useShortcuts.ts';

import './cadViewer.css';

const QUALITY_TOASTS: Partial<Record<string, string>> = {
  0: 'dialog.cadViewer.toast.highQuality',
  1: 'dialog.cadViewer.toast.midQuality',
  2: 'dialog.cadViewer.toast.lowQuality',
};

function usePanels(viewer: OpenViewer) {
  const { toast } = useShell();
  const annotationOpen = useValue(viewer.annotationOpen);
  const [bars, setBars] = useState({
    treeOpen: false,
    navigationOpen: true,
    selectionOpen: !viewer.isMobile,
  });

  function flip(panel: keyof Panels) {
    if (panel !== 'annotationOpen') return setBars({ ...bars, [panel]: !bars[panel] });
    viewer.annotationOpen.set(!annotationOpen);
    const text = annotationOpen
      ? 'dialog.cadViewer.toast.annotationOff'
      : 'dialog.cadViewer.toast.annotationOn';
    toast.show({ text, delay: 100 });
  }

  return { panels: { ...bars, annotationOpen }, flip };
}

export default function CadViewerDialog({ locals: viewer }: DialogProps<OpenViewer>) {
  const { dialogs, toast } = useShell();
  const [sceneStatus] = useState(createSceneStatus);
  const state = useValue(viewer.state);
  const parts = useValue(sceneStatus.parts);
  const { panels, flip } = usePanels(viewer);
  const controls = controlsOf({ state, partCount: parts?.length ?? 0, panels, flip, issue: viewer.issue });

  const { id } = use(InDialog);
  useShortcuts(
    Object.values(controls).flat(),
    () => !dialogs.isInFront(id) || sceneStatus.isLabelDragArmed.get(),
  );

  useEffect(() => {
    const quality = QUALITY_TOASTS[viewer.getModel().quality];
    if (quality)
      toast.show({ text: viewer.isUltraLow ? 'dialog.cadViewer.toast.uLowQuality' : quality, delay: 1500 });
  }, [toast, viewer]);

  return (
    // The right button selects here: the desktop program's own menu must not hear of it.
    <div className="cad-viewer" onContextMenu={(event) => event.stopPropagation()}>
      <TopBar viewer={viewer} controls={controls} />
      <SubBars viewer={viewer} controls={controls} panels={panels} />
      {viewer.isInCall && <WaitingArea />}
      <StatusLines viewer={viewer} sceneStatus={sceneStatus} />
      <SceneView viewer={viewer} sceneStatus={sceneStatus} />
      <div className="cad-sides">
        <Activity mode={panels.treeOpen ? 'visible' : 'hidden'}>
          {parts && <ModelTree viewer={viewer} sceneStatus={sceneStatus} parts={parts} />}
        </Activity>
        {!viewer.isMobile && <HelpBox />}
      </div>
    </div>
  );
}
