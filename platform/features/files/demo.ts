import type { Records } from '../../core/records.ts';
import { dateIn, DAY, HOUR } from '../../core/time.ts';
import { pdfOfPage } from './demoPdf.ts';
import { addDemoFile } from './fileStore.ts';

const drawing = (ground: string, shapes: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 360" width="960" height="720" font-family="sans-serif" text-anchor="middle"><rect width="480" height="360" fill="${ground}"/>${shapes}</svg>`;

const ring = (radius: number, stroke: string, width: number, more = '') =>
  `<circle cx="240" cy="180" r="${radius}" fill="none" stroke="${stroke}" stroke-width="${width}" ${more}/>`;

const BEARING = drawing(
  '#37474f',
  ring(130, '#cfd8dc', 26) +
    ring(58, '#b0bec5', 24) +
    ring(93, '#eceff1', 42, 'pathLength="11" stroke-dasharray="0 1" stroke-linecap="round"'),
);

const GEAR = drawing(
  '#e8e2d4',
  ring(128, '#6d7b86', 36, 'pathLength="36" stroke-dasharray="1 1"') +
    ring(76, '#82919c', 80) +
    '<circle cx="330" cy="88" r="38" fill="none" stroke="#c20016" stroke-width="6"/>',
);

const VALVE = drawing(
  '#dfe8ee',
  `<path d="M0 250h480" stroke="#8a97a1" stroke-width="56"/><path d="M150 195v110M330 195v110" stroke="#2a4290" stroke-width="22"/>
<ellipse cx="240" cy="250" rx="85" ry="62" fill="#3553b5"/><path d="M240 195V90" stroke="#b08d57" stroke-width="16"/>
<ellipse cx="240" cy="86" rx="84" ry="20" fill="none" stroke="#c20016" stroke-width="14"/><text x="240" y="259" font-size="26" fill="#fff">DN 50</text>`,
);

const PLAN = pdfOfPage('Hydraulic plan of press line 4', [
  'P1  Main pump, 180 bar at 90 litres a minute',
  'V1  Pressure relief valve, opens at 210 bar',
  'V2  Directional valve of the ram',
  'A1  Accumulator, filled to 120 bar',
  'F1  Return filter, 10 micrometres',
]);

const SCHEDULE = pdfOfPage('Maintenance schedule', [
  'Every week: check the oil level and look for leaks.',
  'Every month: clean the cooler.',
  'Every year: change the oil and the return filter.',
]);

const PARTS = 'Number;Part;Pieces\n4711;Shaft seal;2\n4712;Ball bearing;4\n4713;Return filter;1\n';

const SVG = 'image/svg+xml';
const PDF = 'application/pdf';

/** Id, name, type, content, how long ago, owner, and whom it is shared with. */
const FILES: [string, string, string, string, number, string, string[]][] = [
  ['demo-bearing', 'ball-bearing.svg', SVG, BEARING, 20 * DAY, 'expert', []],
  ['demo-schedule', 'maintenance-schedule.pdf', PDF, SCHEDULE, 12 * DAY, 'expert', ['technician']],
  ['demo-valve', 'shut-off-valve.svg', SVG, VALVE, 9 * DAY, 'expert', ['technician']],
  ['demo-parts', 'spare-parts.csv', 'text/csv', PARTS, 5 * DAY, 'technician', []],
  ['demo-gear', 'worn-tooth.svg', SVG, GEAR, 2 * DAY, 'technician', ['expert']],
  ['demo-file', 'hydraulic-plan.pdf', PDF, PLAN, 3 * HOUR, 'technician', ['expert']],
];

export function addDemoFiles(records: Records) {
  for (const [_id, filename, contentType, content, ago, owner, sharedWith] of FILES) {
    const metadata = { owner, sharedWith, ...(contentType === SVG && { thumbnail: _id }) };
    addDemoFile(records, { _id, filename, contentType, uploadDate: dateIn(-ago), metadata }, content);
  }
}
