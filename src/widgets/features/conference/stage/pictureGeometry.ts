import type { Spot } from '../../../../shared/moveByArrow.ts';

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Where a picture of this shape (width by height) shows in `area`, between its bars. Without a shape, nowhere. */
export function pictureBox(area: Box, ratio: number): Box | undefined {
  if (!(ratio > 0 && ratio < Infinity)) return undefined;
  const width = Math.min(area.width, area.height * ratio);
  const height = Math.min(area.height, area.width / ratio);
  return {
    left: area.left + (area.width - width) / 2,
    top: area.top + (area.height - height) / 2,
    width,
    height,
  };
}

export const isOnPicture = ({ x, y }: Spot): boolean =>
  [x, y].every((share) => typeof share === 'number' && share >= 0 && share <= 1);

/** The spot of the picture below a pointer. Undefined for a place on the bars beside it. */
export function spotAt(picture: Box, { clientX, clientY }: { clientX: number; clientY: number }) {
  const spot = { x: (clientX - picture.left) / picture.width, y: (clientY - picture.top) / picture.height };
  return isOnPicture(spot) ? spot : undefined;
}
