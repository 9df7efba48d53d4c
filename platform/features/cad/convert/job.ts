import type { CadVariant } from '../../../../src/protocol/cadModels.ts';

/** What a model is made from: an upload, or the demo's own drawings. */
export type Source = 'gltf' | 'step' | 'gearbox' | 'pump';

export interface Job {
  source: Source;
  /** The name of the converted model, in plain letters. */
  name: string;
}

export interface Progress {
  state: number;
  currentMesh?: number;
  totalMeshes?: number;
}

export type Report = (progress: Progress) => void;

export interface Converted {
  filename: string;
  totalMeshes: number;
  variants: Partial<Record<CadVariant, Uint8Array>>;
}

export type WorkerMessage = { progress: Progress } | { converted: Converted } | { failure: Reason };

/** Why a model fails, as its owner reads it. */
export const REASONS = {
  unreadable: 'not a readable 3D model',
  noSurface: 'the model has no surfaces',
  otherFiles: 'the model refers to other files',
  tooLarge: 'the model is too large',
  tooSlow: 'the conversion took too long',
  crashed: 'the converter broke down',
};

export type Reason = keyof typeof REASONS;

export class ConversionError extends Error {
  readonly reason: Reason;

  constructor(reason: Reason) {
    super(REASONS[reason]);
    this.reason = reason;
  }
}
