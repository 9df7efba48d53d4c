import type { Party } from '../../../protocol/connection.ts';
import type { BoardQuestion, WholeBoard } from '../../../protocol/whiteboard.ts';
import type { Shell } from '../../core/shell.ts';
import { compare, complete, drawingAt, hear, NOTHING_AGREED, type Agreement } from './agreement.ts';
import { agree, type BoardLine, type Session } from './session.ts';

/** In ms. So much later than the one before each member answers, if nobody has. */
const NEXT_ANSWER = 1000;
const LATEST_ANSWER = 5000;

interface Board extends BoardLine {
  /** The one that is open here, or will be again. */
  find(): Session | undefined;
  /** Whether it was the last that was closed for all. */
  isClosed(name: string): boolean;
}

/** Far below a pixel, and less than half as long. */
const rounded = <Drawn>(drawing: Drawn): Drawn =>
  JSON.parse(
    JSON.stringify(drawing, (_, value) => (typeof value === 'number' ? Number(value.toFixed(3)) : value)),
  );

/** Who comes to a board late, or back to it, asks for all of it; one of those who have more answers. */
export function createHandOver({ callControl }: Pick<Shell, 'callControl'>, board: Board) {
  const answers = new Map<string, ReturnType<typeof setTimeout>>();
  let asked = '';
  /** What is drawn before the board is open here. */
  let unopened = NOTHING_AGREED;

  function ask() {
    const session = board.find();
    const { steps, trace } = (session?.agreement.get() ?? NOTHING_AGREED).settled;
    asked = board.send({ message: 'RELOAD', board: session?.name, steps, trace });
  }

  function answer(question: string, known: BoardQuestion) {
    answers.delete(question);
    const session = board.find();
    if (!session) {
      if (known.board && board.isClosed(known.board)) board.send({ message: 'BYE', board: known.board });
      return;
    }
    const { name, invitation, agreement } = session;
    const drawing = drawingAt(agreement.get(), question);
    const isOther = name !== known.board;
    if (!drawing || (isOther && !invitation)) return;
    const more = isOther ? 1 : compare(drawing, known);
    // Were it lost, another member would answer; and so large a message must not go out again and again.
    if (more > 0)
      board.tell({ message: 'BOARD', at: question, board: name, data: invitation, ...rounded(drawing) });
    if (more < 0) ask();
  }

  /** The members take turns, so that one answer is enough. */
  function answerLater(question: string, from: Party, known: BoardQuestion) {
    const others = callControl.getCallMembers().filter(({ id }) => id !== from.id);
    const delay = Math.max(others.findIndex(callControl.isOwn), 0) * NEXT_ANSWER;
    clearTimeout(answers.get(question));
    answers.set(question, setTimeout(answer, Math.min(delay, LATEST_ANSWER), question, known));
  }

  /** Whoever is away leaves the answers to the others. */
  function leaveToOthers() {
    for (const timer of answers.values()) clearTimeout(timer);
    answers.clear();
  }

  return {
    ask,
    leaveToOthers,

    /** Tells whether it was the own question: all that this client had missed has arrived by then. */
    hearQuestion(question: string, from: Party, known: BoardQuestion): boolean {
      const session = board.find();
      if (session) agree(session, hear(session.agreement.get(), { id: question }));
      if (question === asked) unopened = hear(NOTHING_AGREED, { id: question });
      if (callControl.isOwn(from)) return question === asked;
      answerLater(question, from, known);
      return false;
    },

    hearStep: (step: Parameters<typeof hear>[1]) => (unopened = hear(unopened, step)),

    /** Answers how the drawing goes on when the board is still to be opened here. */
    hearAnswer({ at, data, ...whole }: WholeBoard, from: Party): Agreement | undefined {
      const session = board.find();
      clearTimeout(answers.get(at));
      answers.delete(at);
      if (session?.name !== whole.board) {
        return data && at === asked ? complete(unopened, at, whole) : undefined;
      }
      const agreement = session.agreement.get();
      const known = drawingAt(agreement, at);
      if (known && compare(known, whole) > 0) answerLater(at, from, whole);
      else agree(session, complete(agreement, at, whole));
      return undefined;
    },

    end() {
      leaveToOthers();
      asked = '';
      unopened = NOTHING_AGREED;
    },
  };
}
