/** The plain pictures of a call's controls. They show together, so they load together. */
import type { SVGProps } from 'react';

import { StruckThrough } from './StruckThrough.tsx';

function drawingOf(shape: string, { isOff = false } = {}) {
  const path = <path fillRule="evenodd" d={shape} />;
  return (props: SVGProps<SVGSVGElement>) => (
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" {...props}>
      {isOff ? <StruckThrough>{path}</StruckThrough> : path}
    </svg>
  );
}

const off = { isOff: true };

const dot = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0 ${r} ${r} 0 1 0 ${-2 * r} 0z`;
const line = (x: number, y: number, length: number) =>
  `M${x} ${y}h${length}a1 1 0 0 1 0 2H${x}a1 1 0 0 1 0-2z`;

const camera =
  'M4 5.5h11a2 2 0 0 1 2 2V10l5-3.5v11L17 14v2.5a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2z';
const microphone =
  'M12 2a3 3 0 0 1 3 3v6a3 3 0 0 1-6 0V5a3 3 0 0 1 3-3z' +
  'M4.5 11h2a5.5 5.5 0 0 0 11 0h2a7.5 7.5 0 0 1-6.5 7.4V20h3v2H8v-2h3v-1.6A7.5 7.5 0 0 1 4.5 11z';
const screen = 'M3 3h18a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2h-7v1.5h3v2H7v-2h3V18H3a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z';
const arrowUp = 'M12 5.5 7.5 10.5h3.2V15h2.6v-4.5h3.2z';
const cross = 'M8.9 6 12 9.1 15.1 6l1.4 1.4-3.1 3.1 3.1 3.1-1.4 1.4-3.1-3.1L8.9 15l-1.4-1.4 3.1-3.1-3.1-3.1z';
const signal = 'M2.5 16h3.5v5H2.5zM7.7 12h3.5v9H7.7zM12.9 8h3.5v13h-3.5zM18.1 3h3.5v18h-3.5z';
const person = `${dot(9, 8, 3.5)}M1.5 20v-1.5a5 5 0 0 1 5-5h5a5 5 0 0 1 5 5V20z`;

export const AssignmentIcon = drawingOf(
  'M9 2h6v2h3a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h3z' +
    [line(8, 8, 8), line(8, 12, 8), line(8, 16, 4)].join(''),
);
export const CameraUnavailableIcon = drawingOf(camera, off);
export const GroupAddIcon = drawingOf(`${person}M18 6h2v3h3v2h-3v3h-2v-3h-3V9h3z`);
export const GroupIcon = drawingOf(
  `${person}${dot(17, 8.5, 2.75)}M16.3 13.5h2.2a4 4 0 0 1 4 4V20H18v-1.5a6.5 6.5 0 0 0-1.7-5z`,
);
export const MenuIcon = drawingOf([5.5, 11, 16.5].map((y) => line(4, y, 16)).join(''));
export const MicIcon = drawingOf(microphone);
export const MicOffIcon = drawingOf(microphone, off);
export const NoSignalIcon = drawingOf(signal, off);
export const NotificationsIcon = drawingOf(
  'M11 2h2v1.6a6 6 0 0 1 5 5.9V14l2.5 3v1.5h-17V17L6 14V9.5a6 6 0 0 1 5-5.9zM9.5 19.5h5a2.5 2.5 0 0 1-5 0z',
);
export const ScreenShareIcon = drawingOf(screen + arrowUp);
export const StopScreenShareIcon = drawingOf(screen + cross);
export const VideocamIcon = drawingOf(camera);
