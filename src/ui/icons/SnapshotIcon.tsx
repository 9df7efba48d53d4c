import type { SVGProps } from 'react';

/** A photo camera with a pencil over its lower right corner. */
export function SnapshotIcon(props: SVGProps<SVGSVGElement>) {
  return (
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" {...props}>
      <path
        fillRule="evenodd"
        d="M8 3h6l1.8 2H19a2 2 0 0 1 2 2v4l-2.2-.2L16 13.6A5 5 0 1 0 12.2 16.9L10.5 18.6V19H3a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2h3.2z"
      />
      <ellipse cx="11" cy="12" rx="3" ry="3" />
      <path d="m19.4 12.7 2.4 2.4-6.5 6.5-2.8.4.4-2.8zM20.2 11.9l.8-.8a.85.85 0 0 1 1.2 0l1.2 1.2a.85.85 0 0 1 0 1.2l-.8.8z" />
    </svg>
  );
}
