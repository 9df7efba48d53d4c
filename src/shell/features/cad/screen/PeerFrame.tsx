import { useEffect, useRef } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { sharedBand } from '../state/peers.ts';
import type { OpenViewer } from '../state/viewer.ts';

/** Shades the sides of the picture that a member with a narrower window doesn't see. */
export function PeerFrame({ viewer }: { viewer: Pick<OpenViewer, 'peers'> }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const { width, height } = useWindowSize();
  const band = sharedBand(useValue(viewer.peers), { width, height });

  useEffect(() => {
    const pen = canvas.current?.getContext('2d');
    pen?.clearRect(0, 0, width, height);
    if (!pen || band === undefined) return;
    const side = (width - band) / 2;
    pen.fillStyle = 'rgba(100,100,100,0.1)';
    pen.fillRect(0, 0, side, height);
    pen.fillRect(side + band, 0, side, height);
    pen.strokeStyle = 'rgba(255,0,0,0.5)';
    pen.setLineDash([5, 15]);
    pen.strokeRect(side, -10, band, height + 10);
  }, [band, width, height]);

  return (
    <div id="dddW-coopView-container" className="cad-layer">
      <canvas ref={canvas} id="dddW-coopView" width={width} height={height} />
    </div>
  );
}
