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
  /** The text that is being placed and typed. Only this member sees it until it is done. */
  pendingText?: WhiteboardShape<'text'>;
  /** It stands where this member has put it. */
  isPlaced?: boolean;
}

export type BoardControls = ReturnType<typeof createBoardControls>;

const MIDDLE = { percentX: 50, percentY: 50, percentFontSize: 10 };

/** The tool, colour and width with which this member draws. The toolbar chooses them, the canvas uses them. */
export function createBoardControls(
  { board, life, sendDrawing }: Pick<Session, 'board' | 'life' | 'sendDrawing'>,
  color: string,
) {
  const choices = state<Choices>({
    mode: 'draw',
    selectedTool: 'curve',
    selectedColor: color,
    selectedWidth: availableWidths.thinPen,
  });
  const choose = (change: Partial<Choices>) => choices.set({ ...choices.get(), ...change });
  const cancelTextEdit = () => choose({ pendingText: undefined, isPlaced: false, selectedTool: 'curve' });

  function finishTextEdit() {
    const { pendingText } = choices.get();
    cancelTextEdit();
    if (pendingText?.text.trim()) sendDrawing(pendingText);
  }

  /**
   * Opens a menu, or closes the open one. A text is typed in the menu of tools, and may get another colour. With any
   * other menu it is finished, since nothing would show that it isn't.
   */
  function openMenu(menu?: Menu) {
    const isTyping = menu === 'tool' || menu === 'color';
    if (!isTyping && choices.get().pendingText?.text.trim()) finishTextEdit();
    choose({ menu });
  }

  // A text that was still being typed at the end is saved with the rest.
  life.signal.addEventListener('abort', () => {
    const { pendingText } = choices.get();
    const { shapes } = board.get();
    if (!pendingText?.text.trim() || shapes.includes(pendingText)) return;
    board.set(showing(board.get(), { ...board.get(), shapes: [...shapes, pendingText] }));
  });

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

    textChanged(text: string, place = MIDDLE) {
      const { pendingText, isPlaced, selectedColor: color } = choices.get();
      if (text.length <= LONGEST_TEXT)
        choose({ pendingText: { formName: 'text', ...place, ...(isPlaced && pendingText), text, color } });
    },
    finishTextEdit,
    cancelTextEdit,
  };
}
