/** A place by its distance from a picture's left and top edge, 0 to 1. */
export interface Spot {
  x: number;
  y: number;
}

const ARROWS: Record<string, [number, number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Where an arrow key leads, in small steps with Shift; nothing for another key. */
export function moveByArrow({ x, y }: Spot, key: string, isFine: boolean): Spot | undefined {
  const way = ARROWS[key];
  const step = isFine ? 0.005 : 0.04;
  const within = (share: number) => Math.min(1, Math.max(0, share));
  return way && { x: within(x + way[0] * step), y: within(y + way[1] * step) };
}
