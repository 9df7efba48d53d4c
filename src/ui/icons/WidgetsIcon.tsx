import type { SVGProps } from 'react';

/** Three squares and a fourth on its corner. It needs the box "0 0 24 24". */
export function WidgetsIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" {...props}>
      <path d="M3 3h8v8H3zM3 13h8v8H3zM13 13h8v8h-8zM17 1.3 22.7 7 17 12.7 11.3 7z" />
    </svg>
  );
}
