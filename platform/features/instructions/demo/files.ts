import type { Records } from '../../../core/records.ts';
import { demoMediaFiles } from '../../files/demoMediaFiles.ts';
import { pdfOfPages } from '../../files/demoPdf.ts';
import { FILTER, GEARS, LIGHT_CURTAIN, POWER_UNIT } from './pictures.ts';
import pressureRelease from './pressureRelease.webm?inline';

const MANUAL: [title: string, lines: string[]][] = [
  [
    'Power unit HP 180: service manual',
    ['Return filter: page 2', 'Tightening torques: page 3', 'Disposal: page 4'],
  ],
  [
    'Return filter',
    [
      'Element RF 10, 10 micron',
      'Change it every 2000 hours, or when the indicator shows red.',
      'Never clean and reuse an element.',
    ],
  ],
  ['Tightening torques', ['Filter bowl: 40 Nm', 'Drain plug: 60 Nm', 'Tank cover, crosswise: 25 Nm']],
  ['Disposal', ['Used elements and oily cloths are hazardous waste.', 'Collect them in the red container.']],
];

export type DemoFiles = ReturnType<typeof addDemoFiles>;

export function addDemoFiles(records: Records) {
  const add = demoMediaFiles(records, 'instruction', { instructionId: null });
  const picture = (name: string, svg: string) => add(`${name}.svg`, 'image/svg+xml', svg);

  return {
    powerUnit: picture('power-unit', POWER_UNIT),
    filter: picture('return-filter', FILTER),
    gears: picture('gearbox', GEARS),
    lightCurtain: picture('light-curtain', LIGHT_CURTAIN),
    release: add(
      'pressure-release.webm',
      'video/webm',
      Buffer.from(pressureRelease.replace(/.*,/, ''), 'base64'),
    ),
    manual: add('service-manual.pdf', 'application/pdf', pdfOfPages(MANUAL)),
  };
}
