import type { SVGProps } from 'react';

import { handShape } from './handShape.ts';

export function HandIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" {...props}>
      <path d={handShape} />
    </svg>
  );
}
