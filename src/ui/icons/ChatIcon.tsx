import type { SVGProps } from 'react';

/** Two overlapping speech bubbles with lines of text. It needs the box "0 0 24 24". */
export function ChatIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" {...props}>
      <path
        fillRule="evenodd"
        d="M3 2h12a1 1 0 0 1 1 1v9a1 1 0 0 1-1 1H6l-4 4V3a1 1 0 0 1 1-1zm1.5 3v1.5h9V5zm0 3.5V10h6V8.5z"
      />
      <path d="M18 6h3a1 1 0 0 1 1 1v15l-4-4H7a1 1 0 0 1-1-1v-2h11a1 1 0 0 0 1-1z" />
    </svg>
  );
}
