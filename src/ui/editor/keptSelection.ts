import { KEPT, WORDS } from './keptBlock.ts';
import { textsIn } from './parseInert.ts';

/** The first and the last letter of a selection. Blanks don't count: they differ between screen and store. */
export type Letters = [first: number, last: number];

export const wordsIn = (part: Element): HTMLElement[] => [...part.querySelectorAll<HTMLElement>(`.${WORDS}`)];

const lettersOf = (texts: Text[]) =>
  texts.flatMap((text) => [...text.data.matchAll(/\S/g)].map(({ index }) => ({ text, index })));

/** The kept block that holds the whole selection, and the runs of its words that the selection touches. */
export function selectionInKept(root: Element) {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  const around = range?.commonAncestorContainer;
  const block = (around instanceof Element ? around : around?.parentElement)?.closest<HTMLElement>(
    `.${KEPT}`,
  );
  if (!range || !block || !root.contains(block)) return undefined;
  const texts = wordsIn(block).flatMap(textsIn);
  return { block, range, texts: texts.filter((text) => range.intersectsNode(text)) };
}

export function selectedLetters(block: Element): Letters | undefined {
  const range = selectionInKept(block)?.range;
  const areSelected = lettersOf(wordsIn(block).flatMap(textsIn)).map(
    ({ text, index }) => range?.isPointInRange(text, index) && range.isPointInRange(text, index + 1),
  );
  return areSelected.includes(true) ? [areSelected.indexOf(true), areSelected.lastIndexOf(true)] : undefined;
}

export function rangeOf(texts: Text[], [first, last]: Letters): Range {
  const letters = lettersOf(texts);
  const range = new Range();
  range.setStart(letters[first]!.text, letters[first]!.index);
  range.setEnd(letters[last]!.text, letters[last]!.index + 1);
  return range;
}

export function selectLetters(block: Element, letters: Letters): void {
  const range = rangeOf(wordsIn(block).flatMap(textsIn), letters);
  range.startContainer.parentElement?.focus();
  getSelection()?.setBaseAndExtent(
    range.startContainer,
    range.startOffset,
    range.endContainer,
    range.endOffset,
  );
}
