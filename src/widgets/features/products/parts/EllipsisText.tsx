import type { HTMLAttributes } from 'react';

import './ellipsisText.css';

/** A text on one line. With `onClick` it is a button, so that keys reach it too. */
export function EllipsisText({ className = '', ...props }: HTMLAttributes<HTMLElement>) {
  const classes = `products-ellipsis ${className}`;
  return props.onClick ? (
    <button type="button" vuzix-focus="true" {...props} className={classes} />
  ) : (
    <span {...props} className={classes} />
  );
}
