import Quill, { Parchment } from 'quill';
import { BlockEmbed } from 'quill/blots/block.js';
import Image from 'quill/formats/image.js';

import { drawKept, isUnusedGap, KEPT, sourceOf } from './keptBlock.ts';

export class Kept extends BlockEmbed {
  static blotName = 'kept';
  static tagName = 'DIV';
  static className = KEPT;

  static create(source: string) {
    const block = document.createElement('div');
    block.className = KEPT;
    drawKept(block, source);
    return block;
  }

  /** Read from the screen, so that Quill sees typed words as a change, and can undo it. */
  static value = sourceOf;

  /** It takes no formats as a whole. */
  format() {}

  /** What is copied. */
  html() {
    return `<div class="${KEPT}">${sourceOf(this.domNode)}</div>`;
  }
}

class Picture extends Image {
  static create(address: string) {
    const picture = super.create(address);
    picture.setAttribute('referrerpolicy', 'no-referrer');
    return picture;
  }
}

const gap = new Parchment.ClassAttributor('gap', 'ql-gap', {
  scope: Parchment.Scope.BLOCK,
  whitelist: ['open'],
});

Quill.register({ 'formats/kept': Kept, 'formats/image': Picture, 'formats/gap': gap }, true);

const LINE_LOOKS = ['header', 'align', 'direction', 'blockquote', 'code-block', 'indent', 'list'];
const WORD_LOOKS = [
  ...['bold', 'italic', 'underline', 'strike', 'script', 'code'],
  ...['color', 'background', 'font', 'size', 'link'],
];

/** All that the editor can change in a text. */
export const formats = [...LINE_LOOKS, ...WORD_LOOKS, 'image', 'kept', 'gap'];

const without = (looks: string[]) => Object.fromEntries(looks.map((look) => [look, false]));

/** Toolbar handlers for the looks that would make a visible line of each gap that a selection passes over. */
export const lineHandlers = Object.fromEntries(
  ['header', 'blockquote', 'code-block', 'list'].map((look) => [
    look,
    function (this: { quill: Quill }, value: unknown) {
      const { quill } = this;
      const { index, length } = quill.getSelection(true);
      const lines = length > 0 ? quill.getLines(index, length) : [];
      const gaps = lines.filter((line) => isUnusedGap(line.domNode)).map((line) => quill.getIndex(line));
      quill.format(look, value, 'user');
      for (const gap of gaps) quill.formatLine(gap, 1, { [look]: false, gap: 'open' }, 'user');
    },
  ]),
);

/** Quill's own way keeps nothing of a selection but its letters: tables and pictures would go with the looks. */
export function removeLooks(quill: Quill): void {
  const { index, length } = quill.getSelection(true);
  if (length === 0) {
    for (const look of Object.keys(quill.getFormat())) {
      if (WORD_LOOKS.includes(look)) quill.format(look, false, 'user');
    }
    return;
  }
  quill.formatText(index, length, without(WORD_LOOKS), 'user');
  quill.formatLine(index, length, without(LINE_LOOKS), 'user');
}
