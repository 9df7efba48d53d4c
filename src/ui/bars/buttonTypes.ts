export const buttonTypes = {
  PRIMARY: 'primary',
  SECONDARY: 'secondary',
  NOTE: 'note',
  WARNING: 'warning',
  SUCCESS: 'success',
} as const;

export type ButtonType = (typeof buttonTypes)[keyof typeof buttonTypes];
