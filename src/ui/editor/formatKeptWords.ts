/*
 * Lets the toolbar and the shortcuts format words inside kept blocks, which Quill can't look into.
 * While a selection lies in such a block, listeners in the capture phase take clicks, choices and
 * keys before Quill does; otherwise the events go on to it. A change is made in the block's
 * source, drawn again and then reported to Quill as the user's. The toolbar's state is refreshed
 * whenever the selection or the editor changes.
 */
import type Quill from 'quill';

import { drawKept, isWords, readShownWords } from './keptBlock.ts';
import { hasLook, isKeptLook, setLook } from './keptLooks.ts';
import { rangeOf, selectedLetters, selectionInKept, selectLetters } from './keptSelection.ts';
import { formatOf } from './nameControls.ts';
import { textsIn, toHtml } from './parseInert.ts';

const SHORTCUTS: Record<string, string> = { b: 'bold', i: 'italic', u: 'underline' };

const lookOf = (control: Element) =>
  (control instanceof HTMLButtonElement && control.value) || formatOf(control);

/** Cuts the texts at the range's ends, and gives the words between them. */
function cutOut(source: DocumentFragment, range: Range): Text[] {
  source.normalize();
  // The end is cut first, as its offset counts from the start of the uncut text. With letters 2 to
  // 4 of "abcdef", cutting at 4 and then at 2 leaves "ab", "cd" and "ef", and only "cd" lies
  // wholly in the range. The other way round, offset 4 would exceed the remaining "ab".
  const { startContainer, startOffset, endContainer, endOffset } = range;
  if (endContainer instanceof Text) endContainer.splitText(endOffset);
  if (startContainer instanceof Text) startContainer.splitText(startOffset);
  return textsIn(source).filter(
    (text) => isWords(text) && range.isPointInRange(text, 0) && range.isPointInRange(text, text.length),
  );
}

/** Without a colour the look is switched on or off. */
function format(quill: Quill, block: HTMLElement, look: string, color?: string): void {
  const letters = selectedLetters(block);
  if (!letters || !isKeptLook(look)) return;
  const { source, words } = readShownWords(block);
  const chosen = cutOut(source, rangeOf(words, letters));
  // With one of two words bold, the look goes on for both; pressed again, it goes off for both.
  // `clean` gives false in any case.
  const value = color ?? (look !== 'clean' && !chosen.every((text) => hasLook(text, look)));
  for (const text of chosen) setLook(text, look, value);
  drawKept(block, toHtml(source));
  selectLetters(block, letters);
  // A step of its own for undo.
  quill.history.cutoff();
  // Quill reads a kept block's value from the screen, so it finds the new drawing here and records
  // it as a change to undo and to tell of.
  quill.update('user');
  quill.history.cutoff();
}

/** To Quill a kept block is one letter, so the toolbar and its shortcuts serve a selection in it past Quill. */
export function formatKeptWords(quill: Quill, box: Element, signal: AbortSignal): void {
  const toolbar = box.querySelector('.ql-toolbar')!;
  const first = { capture: true };

  function showLooks(): void {
    const selected = selectionInKept(quill.root);
    for (const control of toolbar.querySelectorAll('button, .ql-picker')) {
      const look = lookOf(control);
      // Outside a kept block this only takes the mark off, and the rest of the button's state is
      // left to Quill.
      control.classList.toggle('is-idle', !!selected && (selected.range.collapsed || !isKeptLook(look)));
      if (!selected || !isKeptLook(look) || look === 'clean') continue;
      // A list ignores the choice that it takes for the present one.
      control.querySelector('.ql-selected')?.classList.remove('ql-selected');
      if (!control.matches('button')) continue;
      // `every` holds for an empty list, so without the length check a mere caret would show each
      // look as on.
      const isOn = selected.texts.length > 0 && selected.texts.every((text) => hasLook(text, look));
      control.classList.toggle('ql-active', isOn);
      control.setAttribute('aria-pressed', String(isOn));
    }
  }
  // The document outlives the editor, so this listener needs the signal to end it.
  document.addEventListener('selectionchange', showLooks, { signal });
  quill.on('editor-change', showLooks);

  // The selection would go with the focus.
  toolbar.addEventListener('mousedown', (press) => selectionInKept(quill.root) && press.preventDefault());

  function operate(event: Event): void {
    const block = selectionInKept(quill.root)?.block;
    const control = event.target instanceof Element && event.target.closest('button, select');
    if (!block || !control) return;
    event.stopPropagation();
    const isList = control instanceof HTMLSelectElement;
    // An option without a `value` attribute must still give a string, since `format` takes
    // undefined for a switch on or off.
    const color = isList ? (control.selectedOptions[0]?.getAttribute('value') ?? '') : undefined;
    format(quill, block, lookOf(control), color);
  }
  toolbar.addEventListener('click', operate, first);
  // The `change` that Quill's picker sends from its select doesn't bubble, so the toolbar hears it
  // only while capturing.
  toolbar.addEventListener('change', operate, first);

  quill.container.addEventListener(
    'keydown',
    (press) => {
      const isShortcut = (press.ctrlKey || press.metaKey) && !press.altKey && !press.shiftKey;
      // Lower case lets the shortcuts work with Caps Lock on; a key that isn't listed gives no
      // block and passes on to Quill.
      const look = isShortcut && SHORTCUTS[press.key.toLowerCase()];
      const block = look && selectionInKept(quill.root)?.block;
      if (!block) return;
      press.preventDefault();
      press.stopPropagation();
      format(quill, block, look);
    },
    first,
  );
}
