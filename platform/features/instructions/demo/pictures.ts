const drawing = (background: string, shapes: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 300" width="960" height="600" font-family="sans-serif" font-size="18" text-anchor="middle"><rect width="480" height="300" fill="${background}"/>${shapes}</svg>`;

const callout = (number: number, x: number, y: number, toX: number) =>
  `<path d="M${x} ${y}H${toX}" stroke="#222" stroke-width="2"/><circle cx="${x}" cy="${y}" r="15" fill="#c20016"/><text x="${x}" y="${y + 6}" fill="#fff">${number}</text>`;

const wheel = (x: number, y: number, radius: number, color: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="none" stroke="${color}" stroke-width="22" pathLength="${radius / 2}" stroke-dasharray="1 1"/><circle cx="${x}" cy="${y}" r="${radius - 6}" fill="${color}"/><circle cx="${x}" cy="${y}" r="16" fill="#2b343c"/>`;

export const POWER_UNIT = drawing(
  '#dfe7ee',
  `<rect y="262" width="480" height="38" fill="#aab6c1"/><rect x="90" y="150" width="300" height="112" rx="6" fill="#1f5f99"/>
<rect x="116" y="78" width="120" height="72" rx="14" fill="#56636e"/><path d="M136 86v56m20-56v56m20-56v56m20-56v56m20-56v56" stroke="#3d4852" stroke-width="6"/>
<path d="M236 112h56" stroke="#222" stroke-width="10"/><rect x="292" y="70" width="52" height="80" rx="10" fill="#e8a317"/><rect x="286" y="60" width="64" height="16" rx="4" fill="#3d4852"/>
<rect x="352" y="176" width="16" height="64" rx="8" fill="#fff"/><rect x="355" y="202" width="10" height="35" rx="5" fill="#e8a317"/>
<circle cx="140" cy="204" r="24" fill="#fafafa" stroke="#aab2ba" stroke-width="5"/><path d="M140 204l13-13" stroke="#c20016" stroke-width="4"/>`,
);

export const FILTER = drawing(
  '#f4f6f8',
  `<rect x="170" y="24" width="120" height="26" rx="5" fill="#56636e"/><rect x="178" y="62" width="104" height="8" rx="4" fill="#222"/>
<rect x="196" y="84" width="68" height="92" rx="4" fill="#f1dfa6"/><path d="M206 86v88m12-88v88m12-88v88m12-88v88m12-88v88" stroke="#c9ad55" stroke-width="3"/>
<path d="M178 190h104v62a28 28 0 0 1-28 28h-48a28 28 0 0 1-28-28z" fill="#e8a317"/>
${callout(1, 370, 37, 290)}${callout(2, 90, 66, 178)}${callout(3, 370, 130, 264)}${callout(4, 90, 230, 178)}`,
);

export const GEARS = drawing('#3d4852', wheel(172, 160, 88, '#b8c2cb') + wheel(324, 128, 60, '#e8a317'));

export const LIGHT_CURTAIN = drawing(
  '#27313a',
  `<rect x="150" y="40" width="180" height="80" fill="#56636e"/><rect x="130" y="220" width="220" height="80" fill="#56636e"/>
<path d="${[70, 100, 130, 160, 190, 220].map((y) => `M96 ${y}H384`).join('')}" stroke="#ff5a5a" stroke-width="2"/>
<rect x="76" y="46" width="22" height="200" rx="5" fill="#f2c200"/><rect x="382" y="46" width="22" height="200" rx="5" fill="#f2c200"/>
<circle cx="393" cy="60" r="5" fill="#1a9c4b"/>`,
);
