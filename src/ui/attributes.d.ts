import 'react';

declare module 'react' {
  interface HTMLAttributes<T> {
    /** Marks what the arrow keys of the glasses can reach. */
    'vuzix-focus'?: 'true';
  }
}
