import { fontFor, type FontName } from './fonts.ts';

/** A piece of a line in one font and one direction. */
export interface Run {
  text: string;
  font: FontName;
  /** The level as in Unicode's bidirectional algorithm: an odd one runs from right to left. */
  level: number;
}

export interface TextLine {
  /** The runs of the line, from left to right. */
  runs: Run[];
  isRightToLeft: boolean;
}

type Measure = (run: Run) => number;

interface Setting {
  width: number;
  font: FontName;
  measure: Measure;
  /**
   * The document's language runs from right to left. So does each sentence then, also one that begins with a Latin word.
   */
  isRightToLeft?: boolean;
}

type Direction = 'left' | 'right' | 'number' | undefined;

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;
/** A number, a word with its marks and joiners, or any other single character. */
const TOKEN =
  /\p{Nd}+(?:[.,:/\u066B\u066C-]\p{Nd}+)*|(?:(?=\p{L})[\p{scx=Arabic}\p{scx=Hebrew}][\p{M}\u200C\u200D]*)+|(?:(?![\p{sc=Arabic}\p{sc=Hebrew}])\p{L}\p{M}*)+|./gsu;
/** Signs that face the other way in a text that runs from right to left. */
const PAIRS = '()[]{}<>≤≥«»‹›';

const mirrored = (sign: string) => (PAIRS.includes(sign) ? PAIRS[PAIRS.indexOf(sign) ^ 1]! : sign);

function directionOf(token: string): Direction {
  if (/^\p{Nd}/u.test(token)) return 'number';
  if (!/^\p{L}/u.test(token)) return undefined;
  return RIGHT_TO_LEFT.test(token) ? 'right' : 'left';
}

/** A number follows the word before it; a blank or a sign follows its neighbours where they agree. */
function levelsOf(directions: Direction[], base: 'left' | 'right'): number[] {
  let word = base;
  const sides = directions.map((direction) => {
    if (direction === 'left' || direction === 'right') word = direction;
    return direction && word;
  });
  let next = base;
  const following = sides
    .toReversed()
    .map((side) => (next = side ?? next))
    .toReversed();
  let before = base;
  return sides.map((own, place) => {
    before = own ?? before;
    const side = own ?? (before === following[place] ? before : base);
    if (side === 'right') return directions[place] === 'number' ? 2 : 1;
    return base === 'right' ? 2 : 0;
  });
}

/** A run for each character. One that no font has becomes "�". */
function charactersOf(token: string, level: number, wanted: FontName): Run[] {
  return Array.from(token, (character) => {
    const font = fontFor(character, wanted);
    const text = level === 1 ? mirrored(character) : character;
    return font ? { text, font, level } : { text: '\uFFFD', font: wanted, level };
  });
}

function joined(runs: Run[], mayJoin: (last: Run, run: Run) => boolean): Run[] {
  const all: Run[] = [];
  for (const run of runs) {
    const last = all.at(-1);
    if (last?.font === run.font && last.level === run.level && mayJoin(last, run)) last.text += run.text;
    else all.push({ ...run });
  }
  return all;
}

/** The library turns a run of Arabic script round as a whole, and only within a word: each stays a run of its own. */
const isPlain = ({ level, text }: Run) => level !== 1 && !RIGHT_TO_LEFT.test(text);

function inOrderOfSight(runs: Run[], from = 1): Run[] {
  const groups: Run[][] = [];
  for (const run of runs) {
    const last = groups.at(-1);
    if (last && last[0]!.level >= from === run.level >= from) last.push(run);
    else groups.push([run]);
  }
  return groups.flatMap((group) =>
    group[0]!.level >= from ? inOrderOfSight(group, from + 1).toReversed() : group,
  );
}

/** Words that are wider than a line, as in scripts without blanks, are broken anywhere. */
function wrap(words: Run[][], width: number, measure: Measure): Run[][] {
  const widthOf = (runs: Run[]) => runs.reduce((sum, run) => sum + measure(run), 0);
  const lines: Run[][] = [[]];
  let used = 0;
  for (const word of words) {
    const pieces =
      widthOf(word) > width
        ? word.flatMap((run) => Array.from(run.text, (text) => [{ ...run, text }]))
        : [word];
    for (const piece of pieces) {
      const needed = widthOf(piece);
      if (used > 0 && used + needed > width) {
        lines.push([]);
        used = 0;
        if (piece[0]?.text === ' ') continue;
      }
      lines.at(-1)!.push(...piece);
      used += needed;
    }
  }
  return lines;
}

function paragraphLines(paragraph: string, setting: Setting): TextLine[] {
  const { width, font, measure } = setting;
  const tokens = paragraph.match(TOKEN) ?? [];
  const directions = tokens.map(directionOf);
  const isRightToLeft = setting.isRightToLeft
    ? directions.includes('right')
    : directions.find((one) => one === 'left' || one === 'right') === 'right';
  const levels = levelsOf(directions, isRightToLeft ? 'right' : 'left');

  const words: Run[][] = [];
  for (const [place, token] of tokens.entries()) {
    if (place === 0 || token === ' ' || tokens[place - 1] === ' ') words.push([]);
    // The library would turn Persian digits round like a word.
    const isSplit = directions[place] === 'number' && RIGHT_TO_LEFT.test(token);
    for (const run of joined(charactersOf(token, levels[place]!, font), () => !isSplit))
      words.at(-1)!.push(run);
  }
  return wrap(words, width, measure).map((runs) => ({
    runs: joined(inOrderOfSight(runs), (last, run) => isPlain(last) && isPlain(run)),
    isRightToLeft,
  }));
}

/** Breaks a text into lines of at most the setting's width. An empty text is one empty line. */
export function typeset(text: string, setting: Setting): TextLine[] {
  return text
    .normalize()
    .trim()
    .split(/\r\n?|\n/)
    .map((paragraph) => paragraph.replace(/[\s\p{Cc}]+/gu, ' ').replace(/\p{Variation_Selector}/gu, ''))
    .flatMap((paragraph) => paragraphLines(paragraph, setting));
}
