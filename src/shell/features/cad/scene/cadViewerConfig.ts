export type Rgb = readonly [r: number, g: number, b: number];

export const cadViewerConfig = {
  /** From so many vertices on, a part's box stands in for its outline. */
  isBigMesh: 100_000,
  outlineAngleIgnore: 9,
  outlineAngleIgnoreBigMesh: 26,
  outlineMaxOpacitySmallMesh: 0.09,
  tempLineWidth: 2,
  particleOpacity: 0.6,
};

/** The render order of lines that show through parts. */
export const AFTER_THE_MODEL = 3;

function styledColor(property: string, otherwise: Rgb): Rgb {
  const text = getComputedStyle(document.documentElement).getPropertyValue(property);
  const channels = text.split(',').map((channel) => Number.parseFloat(channel));
  const [r = 0, g = 0, b = 0] =
    channels.length === 3 && channels.every(Number.isFinite) ? channels : otherwise;
  return [r / 255, g / 255, b / 255];
}

/** An installation's style sheet may choose them. Channels from 0 to 1. */
export const readLookColors = () => ({
  highlighting: styledColor('--cad-highlight-rgb-color', [25, 25, 25]),
  selectedColor: styledColor('--cad-select-rgb-color', [22, 192, 128]),
});
