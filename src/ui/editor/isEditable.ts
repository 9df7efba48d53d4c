import Image from 'quill/formats/image.js';
import Link, { sanitize as hasProtocol } from 'quill/formats/link.js';

import { isBlank } from './blanks.ts';

/** What an element may carry for Quill to give it back looking the same. */
interface Allowed {
  attributes?: string[];
  classes?: RegExp;
  styles?: string[];
}

const IN_LINE: Allowed = {
  classes: /^ql-(?:size-(?:small|large|huge)|font-(?:serif|monospace))$/,
  styles: ['color', 'background-color'],
};
const LINE: Allowed = { classes: /^ql-(?:align-(?:center|right|justify)|indent-[1-8]|direction-rtl)$/ };
const CODE: Allowed = { classes: /^ql-syntax$/, attributes: ['spellcheck', 'data-language'] };

function carriesOnly(element: HTMLElement, { attributes = [], classes, styles = [] }: Allowed): boolean {
  return (
    element.getAttributeNames().every((name) => ['class', 'style', ...attributes].includes(name)) &&
    [...element.classList].every((name) => classes?.test(name)) &&
    Array.from(element.style).every((property) => styles.includes(property))
  );
}

const partsOf = (node: Node) =>
  [...node.childNodes].filter((part) => !(part instanceof Text && isBlank(part.data)));
const isList = (node: Node): node is HTMLElement => node.nodeName === 'OL' || node.nodeName === 'UL';

function isWords(node: Node, mayBreak: boolean): boolean {
  if (!(node instanceof HTMLElement)) return node instanceof Text;
  if (node.matches('br')) return mayBreak;
  if (node.matches('img')) {
    const address = node.getAttribute('src') ?? '';
    return (
      Image.sanitize(address) === address &&
      carriesOnly(node, { attributes: ['src', 'alt', 'width', 'height'] })
    );
  }
  if (![...node.childNodes].every((part) => isWords(part, mayBreak))) return false;
  if (node.matches('a')) {
    const address = node.getAttribute('href');
    const attributes = ['href', 'rel', 'target'];
    return (
      !!address &&
      hasProtocol(address, Link.PROTOCOL_WHITELIST) &&
      carriesOnly(node, { ...IN_LINE, attributes })
    );
  }
  return node.matches('span, b, strong, i, em, u, s, strike, sub, sup, code') && carriesOnly(node, IN_LINE);
}

/** Quill makes two lines of one with a break in it, which only in a plain paragraph looks the same. */
function isLine(line: HTMLElement, parts = partsOf(line)): boolean {
  const mayBreak =
    line.matches('p, div') || (isBlank(line.textContent) && line.querySelectorAll('br').length === 1);
  return carriesOnly(line, LINE) && parts.every((part) => isWords(part, mayBreak));
}

function isPlainItem(item: Node): boolean {
  if (isList(item)) return isPlainList(item);
  if (!(item instanceof HTMLLIElement)) return false;
  const parts = partsOf(item);
  const words = parts.slice(0, parts.findLastIndex((part) => !isList(part)) + 1);
  return words.length > 0 && isLine(item, words) && parts.slice(words.length).every(isPlainItem);
}

const isPlainList = (list: HTMLElement): boolean => carriesOnly(list, {}) && partsOf(list).every(isPlainItem);

/** Whether a block of a stored text comes out of Quill looking as it went in, behind the lines of `before`. */
export function isEditable(block: HTMLElement, before?: Element): boolean {
  // Quill would make one list or code block of the two.
  if (block.matches('ol, pre') && block.localName === before?.localName) return false;
  // Quill knows one level of raised or lowered letters.
  if (block.querySelector(':is(sub, sup) :is(sub, sup)')) return false;
  if (block.matches('pre'))
    return block.textContent !== '' && block.childElementCount === 0 && carriesOnly(block, CODE);
  if (block.matches('ol, ul')) return isPlainList(block);
  return block.matches('p, div, blockquote, h1, h2, h3, h4, h5, h6') && isLine(block);
}
