/*
 * Puts an SVG source field above its rendering by `StoredSvg`, both fed by one state, so each edit
 * is drawn at once.
 */
import { useState } from 'react';

import { StyledTextField } from '../../src/ui/inputs/StyledTextField.tsx';
import { StoredSvg } from '../../src/ui/stored/StoredSvg.tsx';

/**
 * The fill and the `use` refer to ids in the drawing and depend on them. The copied lamp is moved
 * by 160, from centre 160 to 320.
 */
const stored = `<?xml version="1.0"?>
<svg xmlns="http://www.w3.org/2000/svg" width="480" height="480" onload="alert('never')">
  <style>.body { fill: url(#steel) } .mark { fill: #fbc02d }</style>
  <linearGradient id="steel"><stop stop-color="#5f6dc1"/><stop offset="1" stop-color="#2a4290"/></linearGradient>
  <rect class="body" x="40" y="120" width="400" height="240" rx="48"/>
  <circle id="lamp" class="mark" cx="160" cy="240" r="48"/><use href="#lamp" x="160"/>
</svg>`;

/** A drawing that somebody stored, and what of it is shown. */
export default function StoredSvgSample() {
  const [svg, setSvg] = useState(stored);
  return (
    <div style={{ display: 'grid', gap: 24 }}>
      <StyledTextField multiline label="SVG" value={svg} onChange={({ target }) => setSvg(target.value)} />
      <StoredSvg svg={svg} style={{ maxWidth: 200, maxHeight: 200 }} />
    </div>
  );
}
