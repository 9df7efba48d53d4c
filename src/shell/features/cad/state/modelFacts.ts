import type { Point } from '../../../../protocol/cadModels.ts';
import type { CadCommands, CadTextSprite } from '../../../../protocol/cadViewer.ts';
import type { ViewerState } from './viewerState.ts';

export interface PartFacts {
  name: string;
  /** Width, height and depth of its box as it was loaded. */
  extents: Point;
}

/** What the rules must know of the loaded model's geometry. */
export interface ModelFacts {
  /** The parts by number, in the order of loading. */
  parts: ReadonlyMap<number, PartFacts>;
  /** The factor that fitted the model into the scene. */
  autoScale: number;
  /** Where the card of a new label stands in its part's frame, and its size in the world. */
  placeCard(
    label: Pick<CadCommands['createText'], 'text' | 'objectMeshNumber' | 'cameraPosition' | 'objectPosition'>,
  ): Pick<CadTextSprite, 'camPos' | 'scale'>;
  /** A place in a label's group, in the frame of its part. The group's frame is the world as the label found it. */
  fromLabelGroup(label: CadTextSprite, position: Point, state: ViewerState): Point;
}

/** A scene's state names the parts that its variant lacks: they are passed over. */
export const knownParts = ({ parts }: Pick<ModelFacts, 'parts'>, numbers: readonly number[]) =>
  numbers.filter((part) => parts.has(part));

/** What a part is called that came without a name. */
export const NO_NAME = 'No Name';
