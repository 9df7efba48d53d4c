import { createElement, type SVGProps } from 'react';

import { useDrawing } from './useDrawing.ts';

import './controls.css';

export function CadViewerIcon(props: SVGProps<SVGSVGElement>) {
  const drawing = useDrawing('Cad.svg') ?? 'svg';
  return createElement(drawing, {
    className: 'custom-icon',
    viewBox: '0 0 24 24',
    'aria-hidden': true,
    ...props,
  });
}
