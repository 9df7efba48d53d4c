export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** From the picture's left and top edge, 0 to 1. */
export interface Spot {
  x: number;
  y: number;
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

/** Nothing for a place on the bars. */
export function spotAt(picture: Box, { clientX, clientY }: { clientX: number; clientY: number }) {
  const spot = { x: (clientX - picture.left) / picture.width, y: (clientY - picture.top) / picture.height };
  return isOnPicture(spot) ? spot : undefined;
}

const ARROWS: Record<string, [number, number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Where an arrow key leads, in small steps with Shift; nothing for another key. */
export function afterArrow({ x, y }: Spot, key: string, isFine: boolean): Spot | undefined {
  const way = ARROWS[key];
  const step = isFine ? 0.005 : 0.04;
  const within = (share: number) => Math.min(1, Math.max(0, share));
  return way && { x: within(x + way[0] * step), y: within(y + way[1] * step) };
}
