import type { SVGProps } from 'react';

/** Two persons at opposite corners with waves between them. */
export function RemoteServiceIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" {...props}>
      <path d="M5 2a2 2 0 1 1 0 4 2 2 0 0 1 0-4zM2 11V8.5A1.5 1.5 0 0 1 3.5 7h3a3 3 0 0 0 3-2.5h2A5 5 0 0 1 8 8.8V11zM19 13a2 2 0 1 1 0 4 2 2 0 0 1 0-4zM22 22v-2.5a1.5 1.5 0 0 0-1.5-1.5h-3a3 3 0 0 1-3-2.5h-2A5 5 0 0 0 16 19.8V22z" />
      <path d="M18 5v2a7 7 0 0 0-7 7H9a9 9 0 0 1 9-9zM18 9v2a3 3 0 0 0-3 3h-2a5 5 0 0 1 5-5z" />
    </svg>
  );
}
