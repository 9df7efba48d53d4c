import type { InstructionStep, LocalizedText } from '../../../../protocol/instructions.ts';
import { saysSomething } from '../../../app/translations.ts';
import { embeddedFile } from '../record.ts';

/** The text of each step's warning or confirmation in each language; nothing for others. */
export type Edition = Record<string, string[]>;

/** How far somebody is, in the steps' ids. */
export interface Reached {
  /** The step shown; empty on the checklist. */
  step: string;
  finished: boolean;
  done: string[];
  /** The steps whose box is ticked. */
  confirmed: string[];
  /** The language in which the person goes on. */
  locale: string;
  /** The edition of the text that was shown. */
  edition: Edition;
  /** The steps that tell of a change. */
  changed: string[];
}

/** What nobody may pass unread. */
const isCaution = ({ type, confirmation }: InstructionStep) => type === 'Warning' || confirmation;

/** Tells wordings apart without keeping them: a text may hold pictures. */
function digest(text: string): string {
  let [one, other] = [1, 2];
  for (let place = 0; place < text.length; place++) {
    const letter = text.charCodeAt(place);
    one = Math.imul(one ^ letter, 0x9e3779b1);
    other = Math.imul(other ^ (one >>> 15) ^ letter, 0x85ebca77);
  }
  return `${one >>> 0}-${other >>> 0}`;
}

/** All that is read and seen of a step in one language. What is empty may be left out of a record, or not. */
function wordingOf(step: InstructionStep, locale: string): string {
  const { type, confirmation, title, content, files, inlineFilePageRange, multiplechoice } = step;
  const said = (texts: LocalizedText) =>
    saysSomething(texts[locale]) ? texts[locale] : Object.values(texts).filter(saysSomething);
  const all = [
    [type === 'Warning', confirmation === true],
    [said(title), said(content), multiplechoice?.answers.map((answer) => said(answer.title))],
    [files.map(({ id }) => id), embeddedFile(step)?.id, inlineFilePageRange ?? []],
  ];
  return `${locale} ${digest(JSON.stringify(all))}`;
}

export const editionOf = (steps: InstructionStep[], locales: string[]): Edition =>
  Object.fromEntries(
    steps.map((step) => [step.id, isCaution(step) ? locales.map((locale) => wordingOf(step, locale)) : []]),
  );

/**
 * Where somebody goes on whose instruction may have been changed: where they were, or at the first warning or confirmation
 * before it that they haven't read as it is now. What was confirmed in another wording isn't confirmed. The place is -1 on
 * the checklist.
 */
export function goOnFrom(reached: Partial<Reached>, steps: InstructionStep[]) {
  const { step, finished = false, done = [], confirmed = [], edition = {}, changed = [] } = reached;
  const { locale = '' } = reached;
  const isFresh = (one: InstructionStep) =>
    isCaution(one) && !edition[one.id]?.includes(wordingOf(one, locale));
  const fresh = steps.filter(isFresh).map(({ id }) => id);
  const isKnown = ({ id }: InstructionStep) => id in edition || Object.keys(edition).length === 0;
  const added = steps.filter((one) => !isKnown(one)).map(({ id }) => id);
  const isLeft = (id: string) => steps.some((one) => one.id === id) && !fresh.includes(id);
  const stillDone = done.filter(isLeft);

  const same = steps.findIndex(({ id }) => id === step);
  let before = same;
  if (finished) {
    // A run that was given up halfway leads to no changed step.
    const isComplete = steps.every(({ id }) => !(id in edition) || done.includes(id));
    before = isComplete ? steps.length : -1;
  } else if (same < 0) {
    const next = steps.findLastIndex(({ id }) => done.includes(id)) + 1;
    before = Math.min(next, steps.length - 1);
  }
  const missed = steps.findIndex(
    (one, index) => index < before && isCaution(one) && !stillDone.includes(one.id),
  );
  const place = missed < 0 ? before : missed;
  const other = place === same || place < 0 ? [] : steps.slice(place, place + 1);
  return {
    place: place < steps.length ? place : -1,
    done: stillDone,
    confirmed: confirmed.filter(isLeft),
    // The person comes to another step than the one that they left, so the changes that are why are marked.
    changed: [...new Set([...changed, ...fresh, ...added, ...other.map(({ id }) => id)])],
  };
}
