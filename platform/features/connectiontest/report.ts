import { ICE_MODES, TEST_CODECS } from '../../../src/protocol/connectionTest.ts';
import { fieldsOf } from '../../core/fieldsOf.ts';
import { hasShape, type Shape, type Shaped } from '../../core/shape.ts';

const CHECKS = [{ State: 'flag', Constraint: { deviceLable: 'text' } }] as const;

const FORM = {
  camResult: CHECKS,
  micResult: CHECKS,
  audioOutput: ['text'],
  checkHTTPS: 'flag',
  checkWSS: 'flag',
  checkUpdate: 'number',
  turnOn: 'flag',
  stunOn: 'flag',
  conInfo: [{ kind: 'text', Value: 'text' }],
  testroom: [{}],
  testroomIce: [{}],
} as const;

const TEST_CALLS = ICE_MODES.flatMap((mode) => TEST_CODECS.map((codec) => `${mode}${codec}` as const));

type Report = { [Field in keyof typeof FORM]: Shaped<(typeof FORM)[Field]> };
type Part = Record<string, unknown>;

/** The fields of a list that holds a record for each of them, in the order of `form`. */
function joined(parts: Part[], form: Record<string, Shape>): Part | undefined {
  const names = Object.keys(form);
  const isWhole =
    parts.length === names.length &&
    parts.every((part, place) => Object.keys(part).join() === names[place] && part[names[place]!] !== null);
  const fields = Object.assign({}, ...parts);
  return isWhole && hasShape(fields, form) ? fields : undefined;
}

const formOfCalls = (prefix: string, form: Shape) =>
  Object.fromEntries(TEST_CALLS.map((name) => [prefix + name, form]));

/** The results of a connection test; none when they aren't all there. */
export function readReport(parts: Part[]): Report | undefined {
  const report = joined(parts, FORM) as Report | undefined;
  const isWhole =
    report &&
    joined(report.testroom, formOfCalls('', 'flag')) &&
    joined(report.testroomIce, formOfCalls('Ice', [{ candidate: 'text' }]));
  return isWhole ? report : undefined;
}

const yesOrNo = (value: unknown) => (value ? 'yes' : 'NO');

/** A device's name must not look like a line of the report. */
const inline = (text: unknown) => String(text ?? '').replaceAll(/\s+/g, ' ');

function sizeOf(constraint: unknown) {
  const { width, height } = fieldsOf(fieldsOf(constraint).video);
  return `${inline(fieldsOf(width).exact)}x${inline(fieldsOf(height).exact)}`;
}

function cameraLines(checks: Report['camResult']) {
  const cameras = new Map<string, string[]>();
  for (const { State, Constraint } of checks) {
    const label = inline(Constraint?.deviceLable);
    cameras.set(label, [...(cameras.get(label) ?? []), `${sizeOf(Constraint)} ${yesOrNo(State)}`]);
  }
  return [...cameras].map(([label, sizes]) => `${label}: ${sizes.join(', ')}`);
}

/** Writes a report for people to read. */
export function describeReport(report: Report, person: string): string {
  const testroom = fieldsOf(Object.assign({}, ...report.testroom));
  const candidates = fieldsOf(Object.assign({}, ...report.testroomIce));
  const callsBy = (mode: string) =>
    TEST_CODECS.map((codec) => `${codec.toUpperCase()} ${yesOrNo(testroom[mode + codec])}`).join(', ');
  const sections: [title: string, lines: string[]][] = [
    ['Cameras', cameraLines(report.camResult)],
    [
      'Microphones',
      report.micResult.map(
        ({ State, Constraint }) => `${inline(Constraint?.deviceLable)}: ${yesOrNo(State)}`,
      ),
    ],
    ['Audio outputs', report.audioOutput.map(inline)],
    ['Browser', report.conInfo.map(({ kind, Value }) => `${inline(kind)}: ${inline(Value)}`)],
    [
      'Servers',
      [
        `HTTPS: ${yesOrNo(report.checkHTTPS)}`,
        `WebSocket: ${yesOrNo(report.checkWSS)}`,
        `Updates: ${yesOrNo(report.checkUpdate)}`,
        `TURN: ${yesOrNo(report.turnOn)}`,
        `STUN: ${yesOrNo(report.stunOn)}`,
      ],
    ],
    [
      'Calls to the test room',
      [
        `Through the TURN server: ${callsBy('Turn')}`,
        `With the STUN server: ${callsBy('Stun')}`,
        `Direct: ${callsBy('Default')}`,
      ],
    ],
    [
      'Their ways',
      TEST_CALLS.flatMap((name) =>
        (candidates[`Ice${name}`] as { candidate?: string }[]).map(
          ({ candidate }) => `${name}: ${inline(candidate)}`,
        ),
      ),
    ],
  ];
  return [
    `${inline(person)} tested the connection.`,
    ...sections.map(
      ([title, lines]) =>
        `${title}\n${(lines.length ? lines : ['none']).map((line) => `  ${line}`).join('\n')}`,
    ),
  ].join('\n\n');
}
