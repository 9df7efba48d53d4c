/** Red, green and blue up to 255, opacity up to 1. */
export interface PointerColor {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** A spot of the call's picture, in the body of the call message "POINT" of the module "pointer". */
export interface PointerData {
  /** Shares of the picture's width and height from 0 to 1, whatever the names say. */
  percentX: number;
  percentY: number;
  color?: PointerColor;
}
