export const availableColors = [
  '#414141',
  '#009be7',
  '#ed1c24',
  '#4daf3e',
  '#ff9300',
  '#ffef00',
  '#662d91',
  '#76817b',
] as const;

/** In units of the scene. */
export const availableWidths = {
  finePen: { width: 0.02, className: 'dddPenWidthSmallest' },
  thinPen: { width: 0.05, className: 'dddPenWidthSmall' },
  mediumPen: { width: 0.1, className: 'dddPenWidthMiddle' },
  thickPen: { width: 0.15, className: 'dddPenWidthBigger' },
  veryThickPen: { width: 0.2, className: 'dddPenWidthBiggest' },
} as const;

export interface Pen {
  selectedColor: string;
  selectedWidth: number;
}

export const defaultPen = (isInvited: boolean): Pen => ({
  selectedColor: availableColors[isInvited ? 1 : 4],
  selectedWidth: availableWidths.thinPen.width,
});
