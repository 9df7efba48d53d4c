import type { FormName, WhiteboardShape } from '../../../../protocol/whiteboard.ts';
import { state } from '../../../../shared/state.ts';
import { showing } from '../board.ts';
import { LONGEST_TEXT } from '../messages.ts';
import type { Session } from '../session.ts';
import { availableWidths } from './tools.ts';

export type Menu = 'color' | 'tool' | 'width' | 'more';

export interface Choices {
  mode: 'draw' | 'zoom';
  selectedTool: FormName;
  selectedColor: string;
  selectedWidth: { width: number; class: string };
  menu?: Menu;
  /** Stands on the own board while it is placed and typed; the others get it when it is done. */
  pendingText?: WhiteboardShape<'text'>;
}

export type BoardControls = ReturnType<typeof createBoardControls>;

const TYPED_TEXT = { formName: 'text', percentX: 50, percentY: 50, percentFontSize: 10 } as const;

/** What this member draws with: the toolbar chooses it, the canvas uses it. */
export function createBoardControls({ sendDrawing }: Pick<Session, 'sendDrawing'>, color: string) {
  const choices = state<Choices>({
    mode: 'draw',
    selectedTool: 'curve',
    selectedColor: color,
    selectedWidth: availableWidths.thinPen,
  });
  const choose = (change: Partial<Choices>) => choices.set({ ...choices.get(), ...change });
  const cancelTextEdit = () => choose({ pendingText: undefined, selectedTool: 'curve' });

  function finishTextEdit() {
    const { pendingText } = choices.get();
    cancelTextEdit();
    if (pendingText?.text.trim()) sendDrawing(pendingText);
  }

  /** A text is typed in the menu of tools, and may get another colour. Elsewhere nothing shows that it isn't done. */
  function openMenu(menu?: Menu) {
    const isTyping = menu === 'tool' || menu === 'color';
    if (!isTyping && choices.get().pendingText?.text.trim()) finishTextEdit();
    choose({ menu });
  }

  return {
    choices,
    choose,
    openMenu,
    toggleMenu: (menu: Menu) => openMenu(choices.get().menu === menu ? undefined : menu),
    toggleMode() {
      openMenu();
      choose({ mode: choices.get().mode === 'draw' ? 'zoom' : 'draw' });
    },

    selectColor(selectedColor: string) {
      const { pendingText } = choices.get();
      choose({ selectedColor, pendingText: pendingText && { ...pendingText, color: selectedColor } });
    },

    textChanged(text: string) {
      const { pendingText = TYPED_TEXT, selectedColor } = choices.get();
      if (text.length <= LONGEST_TEXT)
        choose({ pendingText: { ...pendingText, text, color: selectedColor } });
    },
    finishTextEdit,
    cancelTextEdit,
  };
}

const controlsOfBoards = new WeakMap<Session['board'], BoardControls>();

/** A board that comes back with its line has the text that was being typed, and the pen. */
export function boardControlsOf(
  session: Pick<Session, 'board' | 'life' | 'sendDrawing'>,
  firstColor: () => string,
): BoardControls {
  const { board, life } = session;
  const controls = controlsOfBoards.get(board) ?? createBoardControls(session, firstColor());
  controlsOfBoards.set(board, controls);
  // What was still being typed at the end is saved with the rest.
  life.signal.addEventListener('abort', () => {
    const { pendingText } = controls.choices.get();
    const { shapes } = board.get();
    if (!pendingText?.text.trim() || shapes.includes(pendingText)) return;
    board.set({
      ...showing(board.get(), { ...board.get(), shapes: [...shapes, pendingText] }),
      hasDrawn: true,
    });
  });
  return controls;
}
