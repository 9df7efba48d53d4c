import { expect, test } from 'vitest';

import { LANGUAGE_CODES } from './texts.ts';

type Table = Record<string, string>;

const FILES = import.meta.glob<Table>('../../{shell,widgets}/texts/*.json', {
  eager: true,
  import: 'default',
});
const APPS = ['shell', 'widgets'] as const;

const tablesIn = (code: string) =>
  Object.fromEntries(APPS.map((app) => [app, FILES[`../../${app}/texts/${code}.json`] ?? {}])) as Record<
    (typeof APPS)[number],
    Table
  >;

const english = tablesIn('en');

const under = (start: string, ends: string) => ends.split(' ').map((end) => `${start}.${end}`);

const RUN = 'instructions.run.step';
const FILE = `${RUN}.annyang.files`;
const CALLS = 'monitoring.call-statistic';
const PROTOCOLS = 'training.dashboard.protocols';

/** Slices of one chart, columns of one file, options of one list. */
const APART = [
  under('training.dashboard.chart.data', 'finished inProgress pending'),
  under(CALLS, 'regular-calls planned-calls'),
  under(CALLS, 'registered-participants anonymous-participants'),
  under(`${CALLS}.participants-in-calls`, 'zero one two threeToFive sixToTen tenOrMore'),
  under(`${PROTOCOLS}.trainings.dialog.table.data`, 'name email date state'),
  under(`${PROTOCOLS}.users.dialog.table.data`, 'name date state'),
  under('reusable.card.cadModel.quality', 'high optimized low'),
];

/** What is said with a number behind it. */
const NUMBERED = under(FILE, 'image.open video.open pdf.open pdfviewer.goToPage');

/** Voice commands that are heard at the same time. */
const HEARD = [
  ['instructions.run.start.button.start', 'general.button.cancel'],
  under('instructions.run.checklist.button', 'done export'),
  [
    'general.button.cancel',
    `${RUN}.annyang.confirmation`,
    ...under(`${RUN}.popup.exit.button`, 'confirm cancel'),
    ...under(`${RUN}.button`, 'nextStep lastStep previousStep scrollDown scrollUp'),
    ...under(`${RUN}.button`, 'nextPicture previousPicture nextVideo previousVideo'),
    ...under(`${RUN}.button`, 'nextApplication previousApplication'),
    ...under(`${RUN}.annyang.speech`, 'play pause stop'),
    ...under(FILE, 'close next previous zoomIn zoomOut reset'),
    ...under(`${FILE}.videoplayer`, 'play pause toggleFullscreen'),
    ...under(`${FILE}.pdfviewer`, 'nextPage previousPage zoomIn zoomOut resetZoom'),
    ...NUMBERED,
  ],
  [
    ...under(
      'conference.additional-buttons.ariaLabel',
      'claimCamera flashlight hand hangup mute snapshot video',
    ),
    ...under('conference', 'chat participants notes notifications main-menu'),
  ],
];

const PLACES = /\$\{\d+\}|\{\{\s*[\w.]+\s*\}\}|\{\w+\}/g;
const MARKUP = /<[^>]*>|&#?\w+;/g;
const sorted = (text: string, pattern: RegExp) => [...(text.match(pattern) ?? [])].toSorted().join(' ');
const isSentence = (text: string) => text.split(' ').length > 3;
const spoken = (text = '') => text.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]+/gu, '');

/** What no translation may do, whatever it says. */
const RULES: Record<string, (text: string, model: string) => boolean> = {
  'is missing': (text) => text === undefined,
  'is empty, or should be': (text, model) => (text.trim() === '') !== (model === ''),
  'is more than one line of plain text': (text) => /[\n\r\t\\]/.test(text),
  'has other markup than English': (text, model) => sorted(text, MARKUP) !== sorted(model, MARKUP),
  'has other placeholders than English': (text, model) => sorted(text, PLACES) !== sorted(model, PLACES),
};

function* pairsOf<T>(list: T[]): Generator<[T, T]> {
  for (const [place, one] of list.entries()) for (const other of list.slice(0, place)) yield [one, other];
}

function* faultsOf(code: string) {
  const tables = tablesIn(code);
  for (const app of APPS) {
    const [table, model] = [tables[app], english[app]];
    for (const [key, text] of Object.entries(model)) {
      const fault = Object.keys(RULES).find((rule) => RULES[rule]!(table[key]!, text));
      if (fault) yield `${app}: ${key} ${fault}`;
      else if (code !== 'en' && table[key] === text && isSentence(text))
        yield `${app}: ${key} is still English`;
      else if (code !== 'en' && table[key]!.includes('"')) yield `${app}: ${key} has English quotation marks`;
    }
    for (const key of Object.keys(table)) if (!(key in model)) yield `${app}: ${key} is not in English`;
    const keys = Object.keys(table);
    const late = keys.find((key, place) => place > 0 && key < keys[place - 1]!);
    if (late) yield `${app}: ${late} is out of order`;
  }

  const { widgets } = tables;
  for (const [one, other] of APART.flatMap((group) => [...pairsOf(group)]))
    if (widgets[one] === widgets[other]) yield `${one} reads like ${other}`;
  for (const [one, other] of HEARD.flatMap((group) => [...pairsOf(group)])) {
    const isSame = spoken(english.widgets[one]) === spoken(english.widgets[other]);
    const [said, otherSaid] = [spoken(widgets[one]), spoken(widgets[other])];
    if ((said === otherSaid) !== isSame) yield `${one} is ${isSame ? 'not ' : ''}said like ${other}`;
    else if (!isSame && NUMBERED.includes(one) && otherSaid.startsWith(said))
      yield `${other} begins like ${one}`;
    else if (!isSame && NUMBERED.includes(other) && said.startsWith(otherSaid))
      yield `${one} begins like ${other}`;
  }
}

test.each(LANGUAGE_CODES)('%s says all that English says, in the same form', (code) => {
  expect([...faultsOf(code)]).toEqual([]);
});
