import type { SVGProps } from 'react';

import { arShape } from './arShape.ts';

export function ArIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 20" {...props}>
      <path d={arShape} fillRule="evenodd" />
    </svg>
  );
}
