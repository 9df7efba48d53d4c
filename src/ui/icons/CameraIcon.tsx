import type { SVGProps } from 'react';

/** A video camera with a person inside who raises an arm. */
export function CameraIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" {...props}>
      <path
        fillRule="evenodd"
        d="M3 5h13a2 2 0 0 1 2 2v3l4-3.5v11L18 14v3a2 2 0 0 1-2 2H3a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zm0 2v10h13V7z"
      />
      <path d="M8.5 7.8a1.7 1.7 0 1 1 0 3.4 1.7 1.7 0 0 1 0-3.4zM5 16v-1.5A2.5 2.5 0 0 1 7.5 12h2.3l1.7-3.7 1.5.7-2 4.5V16z" />
    </svg>
  );
}
