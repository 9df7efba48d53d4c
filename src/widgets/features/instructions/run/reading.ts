import type { InstructionStep, LocalizedText } from '../../../../protocol/instructions.ts';
import { saysSomething } from '../../../app/translations.ts';
import { embeddedFile } from '../record.ts';

export const END = 'end';

/** What somebody has made of a step. */
export interface Mark {
  /** The text that they saw of a warning or confirmation, in each language; nothing for other steps. */
  wording: string[];
  isDone: boolean;
  isTicked: boolean;
}

/** How far somebody is. */
export interface Reading {
  /** The id of the step that they want, or `END`. */
  at: string;
  /** By the steps' ids. */
  marks: Record<string, Mark>;
  /** The language in which they read. */
  locale: string;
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

export const wordingsOf = (step: InstructionStep, locales: string[]) =>
  isCaution(step) ? locales.map((locale) => wordingOf(step, locale)) : [];

/** What counts of a step's mark: nothing that was done in another wording. */
function markOf({ marks, locale }: Reading, step: InstructionStep): Partial<Mark> {
  const mark = marks[step.id];
  return mark && (!isCaution(step) || mark.wording.includes(wordingOf(step, locale))) ? mark : {};
}

/** The place of the step that they want. Where that was removed, it is the one behind all that is done. */
export function wantedPlace({ at, marks }: Reading, steps: InstructionStep[]): number {
  if (at === END) return steps.length;
  const same = steps.findIndex(({ id }) => id === at);
  const next = steps.findLastIndex(({ id }) => marks[id]?.isDone) + 1;
  return same < 0 ? Math.max(0, Math.min(next, steps.length - 1)) : same;
}

/**
 * Where somebody goes on whose instruction may have been changed: at the step that they want, or at the first warning or
 * confirmation before it that they haven't done as it is now. Behind the last step stands the checklist.
 */
export function placeOf(reading: Reading, steps: InstructionStep[]): number {
  const wanted = wantedPlace(reading, steps);
  const missed = steps.slice(0, wanted).findIndex((step) => isCaution(step) && !markOf(reading, step).isDone);
  return missed < 0 ? wanted : missed;
}

/** The steps with what the views tell of them. */
export function markedSteps(reading: Reading, steps: InstructionStep[]) {
  const wanted = wantedPlace(reading, steps);
  return steps.map((step, place) => {
    const { wording, isDone = false, isTicked = false } = markOf(reading, step);
    const isOther = place === wanted && step.id !== reading.at;
    // An author has added or changed it, or removed the one that they wanted.
    const isNew = place < wanted ? !isDone : isOther || (step.id in reading.marks && !wording);
    return { ...step, done: isDone, isTicked, isNew };
  });
}
