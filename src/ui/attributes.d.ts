import 'react';

declare module 'react' {
  interface HTMLAttributes<T> {
    /** Marks what the arrow keys of the glasses can reach. */
    'vuzix-focus'?: 'true';
    /** Beside it: only a key step puts the focus there. */
    'vuzix-by-step'?: 'true';
  }
}
