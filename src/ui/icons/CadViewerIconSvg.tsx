import type { SVGProps } from 'react';

/** A cube that can be turned and lifted. It needs the box "0 0 24 24". */
export function CadViewerIconSvg(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" {...props}>
      <path
        fillRule="evenodd"
        d="m12 6 5.5 3v6L12 18l-5.5-3V9zm0 2.2L9.3 9.7 12 11.2l2.7-1.5zM8.3 11v3l2.8 1.6v-3zm7.4 0-2.8 1.6v3l2.8-1.6z"
      />
      <path d="M11.2 5V3.5H9.7L12 .5l2.3 3h-1.5V5zM5 13.2v1.9C3.8 15.8 3 16.5 3 17c0 1.1 2.7 2.5 6.5 2.9V18.3l3.2 2.6-3.2 2.6v-1.8C4.6 21.2 1.2 19.4 1.2 17c0-1.5 1.5-2.9 3.8-3.8zM21.6 12.2 24 15.8h-1.4V17c0 2-2.2 3.6-5.8 4.4v-1.9c2.6-.6 3.9-1.7 3.9-2.5v-1.2h-1.5z" />
    </svg>
  );
}
