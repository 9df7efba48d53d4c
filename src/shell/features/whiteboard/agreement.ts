import type { BoardStep, Drawing, Progress } from '../../../protocol/whiteboard.ts';
import { applyStep, NOTHING_DRAWN } from './board.ts';

/**
 * A message that the server passed on: a step or, without one, a question for the whole board. Older clients give no
 * id.
 */
interface Heard {
  id?: string;
  step?: BoardStep;
}

type TracedDrawing = Drawing & Progress;

/**
 * One member's knowledge of a board. All members get the same messages in the server's order. A member's own steps lie
 * on top until the server has sent them back.
 */
export interface Agreement {
  settled: TracedDrawing;
  own: readonly Required<Heard>[];
  /** The drawing before the oldest question that may still be answered, and all that was heard from then on. */
  before: TracedDrawing;
  since: readonly Heard[];
}

const START: TracedDrawing = { ...NOTHING_DRAWN, steps: 0, trace: 0 };
export const NOTHING_AGREED: Agreement = { settled: START, own: [], before: START, since: [] };

/** A question is answered long before so many steps are drawn. */
const MOST_KEPT = 500;

const LARGEST_MARK = 65_521;
const markOf = ({ id = '' }: Heard) =>
  [...id].reduce((mark, letter) => (mark * 31 + letter.charCodeAt(0)) % LARGEST_MARK, 1);

function follow(drawing: TracedDrawing, heard: Heard): TracedDrawing {
  if (!heard.step) return drawing;
  const steps = drawing.steps + 1;
  // The trace is a sum, so of two drawings the same one stays ahead, whatever steps follow in both.
  return { ...applyStep(drawing, heard.step), steps, trace: drawing.trace + steps * markOf(heard) };
}

/**
 * Above 0 when the first drawing is the one to keep: the one with more steps or, with as many, the same one for
 * everybody.
 */
export const compare = (one: Progress, other: Progress) => one.steps - other.steps || one.trace - other.trace;

/** Forgets the messages before the oldest open question. Only answers need the later ones. */
function keep(before: TracedDrawing, since: readonly Heard[]): Pick<Agreement, 'before' | 'since'> {
  const oldest = since.length > MOST_KEPT ? 1 : 0;
  const question = since.findIndex(({ step }, place) => !step && place >= oldest);
  const answered = question < 0 ? since.length : question;
  return { before: since.slice(0, answered).reduce(follow, before), since: since.slice(answered) };
}

const named = <Step extends Heard>(heard: Step): Step =>
  heard.step?.message === 'DRAW'
    ? { ...heard, step: { ...heard.step, shape: { ...heard.step.shape, id: heard.id } } }
    : heard;

/** Adds this member's own step, which shows at once. */
export const propose = (agreement: Agreement, step: Required<Heard>): Agreement => ({
  ...agreement,
  own: [...agreement.own, named(step)],
});

export function hear({ settled, own, before, since }: Agreement, heard: Heard): Agreement {
  const next = own.find(({ id }) => id === heard.id) ?? named(heard);
  return {
    settled: follow(settled, next),
    own: own.filter((step) => step !== next),
    ...keep(before, [...since, next]),
  };
}

export const drawingOf = ({ settled, own }: Agreement): Drawing =>
  own.reduce<Drawing>((drawing, { step }) => applyStep(drawing, step), settled);

const placeOf = ({ since }: Agreement, question: string) =>
  since.findIndex(({ id, step }) => id === question && !step);

/** The drawing as it was when the question was heard. */
export function drawingAt(agreement: Agreement, question: string): TracedDrawing | undefined {
  const place = placeOf(agreement, question);
  return place < 0 ? undefined : agreement.since.slice(0, place).reduce(follow, agreement.before);
}

/** Takes over what another member answered, if it is more than was known here. */
export function complete(agreement: Agreement, question: string, whole: TracedDrawing): Agreement {
  const known = drawingAt(agreement, question);
  if (!known || compare(whole, known) <= 0) return agreement;
  // The question is kept, since a fuller answer may follow.
  const since = agreement.since.slice(placeOf(agreement, question));
  return { own: agreement.own, settled: since.reduce(follow, whole), before: whole, since };
}
