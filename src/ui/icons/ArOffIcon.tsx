import type { SVGProps } from 'react';

import { arShape } from './arShape.ts';
import { StruckThrough } from './StruckThrough.tsx';

export function ArOffIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 20" {...props}>
      <StruckThrough>
        <path d={arShape} fillRule="evenodd" />
      </StruckThrough>
    </svg>
  );
}
