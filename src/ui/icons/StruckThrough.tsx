import { useId, type ReactNode } from 'react';

/** A drawing of 24 x 24 with a bar across it, and a gap on both sides of the bar. */
export function StruckThrough({ children }: { children: ReactNode }) {
  const gap = useId();
  return (
    <>
      <mask id={gap}>
        <path fill="#fff" d="M0 0h24v24H0z" />
        <path fill="#000" d="M-1.7 1.7 1.7-1.7l26 26-3.4 3.4z" />
      </mask>
      <g mask={`url(#${gap})`}>{children}</g>
      <path d="m1.3 2.7 1.4-1.4 20 20-1.4 1.4z" />
    </>
  );
}
