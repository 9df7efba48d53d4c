import type { Ref } from 'react';

import type { Spot } from '../shared/moveByArrow.ts';

import './keyCross.css';

interface KeyCrossProps extends Spot {
  /** The zoom of the picture below. The cross keeps its size. */
  zoom?: number;
  ref?: Ref<HTMLSpanElement>;
}

/** The spot that the arrow keys move over a picture; seen while that has the focus. */
export const KeyCross = ({ x, y, zoom = 1, ref }: KeyCrossProps) => (
  <span
    ref={ref}
    className="key-cross"
    style={{ left: `${x * 100}%`, top: `${y * 100}%`, scale: `${1 / zoom}` }}
  />
);
