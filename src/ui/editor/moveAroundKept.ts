import type Quill from 'quill';

import { isComposing } from '../inputs/isComposing.ts';
import { Kept } from './formats.ts';
import { GAP, isHemmedIn, isInKeptWords, KEPT } from './keptBlock.ts';
import { selectedLetters, selectLetters, wordsIn } from './keptSelection.ts';

type Step = -1 | 1;

const STEPS: Record<string, Step> = {
  ArrowLeft: -1,
  ArrowUp: -1,
  Backspace: -1,
  ArrowRight: 1,
  ArrowDown: 1,
  Delete: 1,
};

const MARKED = 'is-marked';

const lettersIn = (part: Element) => part.textContent.replaceAll(/\s/g, '');
const isUndoOrRedo = ({ ctrlKey, metaKey, key }: KeyboardEvent) =>
  (ctrlKey || metaKey) && /^[yz]$/i.test(key);

function enterWords(words: HTMLElement, step: Step): void {
  words.focus();
  getSelection()?.collapse(words, step > 0 ? 0 : words.childNodes.length);
}

function isCaretAtEdge(words: Element, step: Step): boolean {
  const caret = getSelection();
  if (!caret?.isCollapsed || !caret.anchorNode) return false;
  const rest = new Range();
  rest.selectNodeContents(words);
  rest[step > 0 ? 'setStart' : 'setEnd'](caret.anchorNode, caret.anchorOffset);
  return rest.toString() === '';
}

/** Browsers take no letter while the selection begins at the inner edge of a kept block. */
function beginSelectionBehindKept(): void {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return;
  const range = selection.getRangeAt(0);
  const block = range.startContainer;
  if (block instanceof Element && block.matches(`.${KEPT}`) && block.nextSibling) {
    range.setStart(block.nextSibling, 0);
  }
}

/** The caret goes into, through and out of kept blocks, and no single key press deletes one. */
export function moveAroundKept(quill: Quill): void {
  const { root } = quill;
  const keptAt = (index: number) => {
    const [line] = index >= 0 && index < quill.getLength() ? quill.getLine(index) : [];
    return line instanceof Kept ? line : null;
  };

  function moveTo(index: number, step: Step): void {
    if (index < 0 || index >= quill.getLength()) {
      const end = Math.max(index, 0);
      quill.insertText(end, '\n', { gap: 'open' }, 'silent');
      return moveTo(end, step);
    }
    const block = keptAt(index);
    const words = block && wordsIn(block.domNode).at(step > 0 ? 0 : -1);
    if (words) return enterWords(words, step);
    if (block) return moveTo(index + step, step);
    root.focus({ preventScroll: true });
    quill.setSelection(index, 0, 'user');
  }

  const indexOf = (part: Element) => quill.getIndex(quill.scroll.find(part, true)!);

  /** The block is drawn anew; the caret returns to the words that it was in. */
  function undoInWords(press: KeyboardEvent, words: HTMLElement): void {
    press.preventDefault();
    const index = indexOf(words);
    const before = words.closest(`.${KEPT}`)!;
    const place = wordsIn(before).indexOf(words);
    const letters = selectedLetters(before);
    if (press.shiftKey || press.key === 'y') quill.history.redo();
    else quill.history.undo();
    const block = words.isConnected ? null : keptAt(index);
    if (!block) return;
    if (letters && lettersIn(block.domNode) === lettersIn(before))
      return selectLetters(block.domNode, letters);
    const again = wordsIn(block.domNode)
      .slice(0, place + 1)
      .at(-1);
    if (again) enterWords(again, -1);
  }

  function pressInWords(press: KeyboardEvent, words: HTMLElement): void {
    if (press.key === 'Escape') return;
    press.stopPropagation();
    if (isUndoOrRedo(press)) return undoInWords(press, words);
    const isTab = press.key === 'Tab';
    const step = isTab
      ? press.shiftKey
        ? -1
        : 1
      : press.key.startsWith('Arrow') && !press.shiftKey && STEPS[press.key];
    if (!step || !(isTab || isCaretAtEdge(words, step))) return;
    press.preventDefault();
    const block = words.closest(`.${KEPT}`)!;
    const all = wordsIn(block);
    const next = all[all.indexOf(words) + step];
    if (next) enterWords(next, step);
    else moveTo(indexOf(block) + step, step);
  }

  const unmark = () => root.querySelector(`.${MARKED}`)?.classList.remove(MARKED);

  /** An empty line goes first; the block itself is only marked, for the next press to delete. */
  function deleteBeside(caret: number, step: Step, { classList }: Element): void {
    const line = quill.getLine(caret)[0]!.domNode;
    if (classList.contains(MARKED)) quill.deleteText(caret + step, 1, 'user');
    else if (!line.matches('p') || line.innerHTML !== '<br>' || line.matches(`.${GAP}`)) {
      unmark();
      classList.add(MARKED);
    } else if (isHemmedIn(line)) quill.formatLine(caret, 1, 'gap', 'open', 'user');
    else {
      quill.deleteText(caret, 1, 'user');
      moveTo(step < 0 ? caret : caret - 1, step < 0 ? 1 : -1);
    }
  }

  function pressInLine(press: KeyboardEvent): void {
    const isArrow = press.key.startsWith('Arrow');
    if (!isArrow) beginSelectionBehindKept();
    const step = STEPS[press.key];
    const caret = step && quill.getSelection();
    const block = caret && caret.length === 0 && keptAt(caret.index + step);
    if (!block || (isArrow && press.shiftKey)) return;
    press.preventDefault();
    if (isArrow) moveTo(caret.index + step, step);
    // A key that is held stops here.
    else if (!press.repeat) deleteBeside(caret.index, step, block.domNode);
  }

  // Ahead of Quill, which takes a kept block for one letter and would replace it by what is typed in it.
  const first = { capture: true };
  root.addEventListener(
    'keydown',
    (press) => {
      if (isComposing(press)) return;
      if (isInKeptWords(press) && press.target instanceof HTMLElement) pressInWords(press, press.target);
      else pressInLine(press);
    },
    first,
  );
  for (const kind of ['beforeinput', 'compositionstart', 'compositionend', 'copy', 'cut', 'paste', 'drop']) {
    root.addEventListener(
      kind,
      (event) => {
        const isHistory = event instanceof InputEvent && event.inputType.startsWith('history');
        if (isInKeptWords(event) && !isHistory) event.stopPropagation();
      },
      first,
    );
  }

  root.addEventListener('click', (click) => {
    const part = click.target instanceof Element ? click.target : root;
    if (!part.closest(`.${KEPT}`)) return;
    if (part.closest('a')) click.preventDefault();
    if (isInKeptWords(click) || !getSelection()?.isCollapsed) return;
    const words = part.matches(`.${KEPT}`) ? undefined : wordsIn(part).at(-1);
    if (words) enterWords(words, -1);
    else moveTo(indexOf(part) + 1, 1);
  });

  /** An undo can leave the caret on a block, where nothing can be typed. */
  function rescueCaret(): void {
    const [caret] = document.activeElement === root ? quill.selection.getRange() : [];
    if (caret?.length === 0 && keptAt(caret.index)) moveTo(caret.index, 1);
  }
  quill.on('editor-change', () => {
    unmark();
    // Quill is still busy with the change while it tells of it.
    queueMicrotask(rescueCaret);
  });
}
