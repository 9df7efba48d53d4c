import type { ReactZoomPanPinchRef } from 'react-zoom-pan-pinch';

import { state } from '../../../../shared/state.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { ControlButton } from '../toolbar/ControlButton.tsx';
import { FloatingToolbar } from '../toolbar/FloatingToolbar.tsx';

/** The zoom of the live picture, while there is a stage. */
export const createStageZoom = () => state<ReactZoomPanPinchRef | null>(null);

/** The change of the scale with each press. */
export const ZOOM_STEP = 0.5;

/** Buttons for people who have no mouse wheel and no two fingers free. */
export function ZoomButtons() {
  const zoom = useValue(useService(createStageZoom));
  const hasPicture = useWidgetsState((store) => videoSender(conferenceSlice.of(store).call) !== undefined);
  const t = useTexts();
  if (!zoom || !hasPicture) return null;
  return (
    <FloatingToolbar position="middle-right">
      <ControlButton
        icon="remove"
        label={t('instructions.run.step.annyang.files.zoomOut')}
        onClick={() => zoom.zoomOut(ZOOM_STEP, 0)}
      />
      <ControlButton
        icon="add"
        label={t('instructions.run.step.annyang.files.zoomIn')}
        onClick={() => zoom.zoomIn(ZOOM_STEP, 0)}
      />
    </FloatingToolbar>
  );
}
