import { GLB_ENDING, type CadModelDescriptor, type CadQuality } from '../../../../protocol/cadModels.ts';
import type { CadCommands } from '../../../../protocol/cadViewer.ts';

const LEAST_RESOLUTION = 0.1;

/** From so many parts on, a model gets no outlines unasked, and a box shows nothing while it is dragged. */
export const MANY_PARTS = 500;

/** Goes by the highest number, so that a saved scene which has dropped parts is treated like its model. */
export const hasManyParts = (numbers: Iterable<number>) =>
  [...numbers].some((part) => part + 1 >= MANY_PARTS);

/** How this member's viewer draws. Other members never get them. */
export interface ViewerSettings {
  peerViewActive: boolean;
  showShadowSelectionLines: boolean;
  showShadowAnnotationLines: boolean;
  showGrid: boolean;
  showGamePad: boolean;
  antiAliasing: boolean;
  modelQuality: CadQuality;
  modelHQ: boolean;
  modelMix: boolean;
  modelLQ: boolean;
  resolutionMultiplier: number;
}

export const hasVariant = (variant?: boolean | null) => variant !== null && variant !== false;

export const defaultSettings = (
  model: CadModelDescriptor,
  { isInCall, isMobile, isUltraLow }: Record<'isInCall' | 'isMobile' | 'isUltraLow', boolean>,
): ViewerSettings => ({
  peerViewActive: isInCall,
  showShadowSelectionLines: !isUltraLow && !model.filename?.includes(GLB_ENDING),
  showShadowAnnotationLines: true,
  showGrid: true,
  showGamePad: isMobile,
  antiAliasing: !isUltraLow,
  modelQuality: model.quality,
  modelHQ: hasVariant(model.hq),
  modelMix: hasVariant(model.mix),
  modelLQ: hasVariant(model.lq),
  resolutionMultiplier: isMobile ? 0.5 : 1,
});

export const settingsChange = (
  now: ViewerSettings,
  edited: ViewerSettings,
): CadCommands['changeSettings'] => ({
  reloadRequired: edited.antiAliasing !== now.antiAliasing || edited.modelQuality !== now.modelQuality,
  annotationLinesChanged: edited.showShadowAnnotationLines !== now.showShadowAnnotationLines,
  selectionLinesChanged: edited.showShadowSelectionLines !== now.showShadowSelectionLines,
  gridChanged: edited.showGrid !== now.showGrid,
  resolutionChanged: edited.resolutionMultiplier !== now.resolutionMultiplier,
});

export const savedSettings = (edited: ViewerSettings): ViewerSettings => ({
  ...edited,
  resolutionMultiplier: Math.max(LEAST_RESOLUTION, edited.resolutionMultiplier),
});
