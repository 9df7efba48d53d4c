import type { SVGProps } from 'react';

import { handShape } from './handShape.ts';
import { StruckThrough } from './StruckThrough.tsx';

export function HandOffIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" {...props}>
      <StruckThrough>
        <path d={handShape} />
      </StruckThrough>
    </svg>
  );
}
