import type { SVGProps } from 'react';

import { CadViewerIconSvg } from '../../../../ui/icons/CadViewerIconSvg.tsx';

import './controls.css';

export function CadViewerIcon(props: SVGProps<SVGSVGElement>) {
  return <CadViewerIconSvg className="custom-icon" viewBox="0 0 24 24" aria-hidden {...props} />;
}
