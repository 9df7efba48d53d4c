/**
 * A pressure gauge as SVG text, for the picture in the demo group: the dial spans 270 degrees from
 * 0 to 250 bar, and the needle, about 194 degrees along, stands near 180 bar.
 */
export const GAUGE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 360" width="960" height="720" font-family="sans-serif" text-anchor="middle">
<rect width="480" height="360" fill="#3d4852"/><rect x="222" y="300" width="36" height="60" fill="#b08d57"/>
<circle cx="240" cy="170" r="140" fill="#fafafa" stroke="#aab2ba" stroke-width="14"/>
<path d="M162 248a110 110 0 1 1 156 0" fill="none" stroke="#222" stroke-width="14" pathLength="251" stroke-dasharray="1 9"/>
<g font-size="18"><text x="184" y="236">0</text><text x="240" y="98">125</text><text x="290" y="236">250</text><text x="240" y="225">bar</text></g>
<path d="M223 180L326 119" stroke="#c20016" stroke-width="6" stroke-linecap="round"/><circle cx="240" cy="170" r="12" fill="#222"/>
</svg>`;
