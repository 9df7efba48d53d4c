import type { Party } from '../../../protocol/connection.ts';
import type { BoardQuestion, WholeBoard } from '../../../protocol/whiteboard.ts';
import type { Shell } from '../../core/shell.ts';
import { compare, complete, drawingAt, hear, NOTHING_AGREED, type Agreement } from './agreement.ts';
import { agree, type BoardLine, type Session } from './session.ts';

/** In ms. Each member answers so much later than the one before, if nobody has answered yet. */
const NEXT_ANSWER = 1000;
const LATEST_ANSWER = 5000;

interface Board extends BoardLine {
  /** The board that is open here. */
  find(): Session | undefined;
  /** Whether this was the last board that was closed for all. */
  isClosed(name: string): boolean;
}

/** Rounds all numbers. The difference is far below a pixel, and the message less than half as long. */
const rounded = <Drawn>(drawing: Drawn): Drawn =>
  JSON.parse(
    JSON.stringify(drawing, (_, value) => (typeof value === 'number' ? Number(value.toFixed(3)) : value)),
  );

/**
 * Gives members who come late, or come back, the whole board. They ask for it, and one of those who have more answers.
 */
export function createHandOver({ callControl }: Pick<Shell, 'callControl'>, board: Board) {
  const answers = new Map<string, ReturnType<typeof setTimeout>>();
  let asked = '';
  /** The steps that are drawn before the board is open here. */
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
    // This is sent once: if it were lost, another member would answer, and so large a message must not go out again and
    // again.
    if (more > 0)
      board.tell({ message: 'BOARD', at: question, board: name, data: invitation, ...rounded(drawing) });
    if (more < 0) ask();
  }

  /** Answers when it is this member's turn and nobody has answered yet, so that one answer is enough. */
  function answerLater(question: string, from: Party, known: BoardQuestion) {
    const others = callControl.getCallMembers().filter(({ id }) => id !== from.id);
    const delay = Math.max(others.findIndex(callControl.isOwn), 0) * NEXT_ANSWER;
    clearTimeout(answers.get(question));
    answers.set(question, setTimeout(answer, Math.min(delay, LATEST_ANSWER), question, known));
  }

  /** Takes back this member's answers while their line is lost. The others answer. */
  function leaveToOthers() {
    for (const timer of answers.values()) clearTimeout(timer);
    answers.clear();
  }

  return {
    ask,
    leaveToOthers,

    /** Notes a question of any member, this one too. */
    hearQuestion(question: string, from: Party, known: BoardQuestion) {
      const session = board.find();
      if (session) agree(session, hear(session.agreement.get(), { id: question }));
      if (question === asked) unopened = hear(NOTHING_AGREED, { id: question });
      if (!callControl.isOwn(from)) answerLater(question, from, known);
    },

    hearStep: (step: Parameters<typeof hear>[1]) => (unopened = hear(unopened, step)),

    /** Takes in another member's answer. Returns the drawing when its board has yet to be opened here. */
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
